// What a report was asked for, as its pages tell it at their top: a phrase (output/phrases.h) for each line.
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <string>
#include <vector>

using Phrase = std::function<std::string(const RcVc &)>; // an empty text: nothing to tell

// Phrases come on the right side, one below the other, and those with a line on the left. One that has nothing to tell
// takes no line. The first line of all has the title and the date, the second one the company on the left.
constexpr int beside = 0;
struct HeadLine {
  template <std::convertible_to<Phrase> Right> HeadLine(Right right) : phrase(std::move(right)) {}
  HeadLine(int left, Phrase phrase) : phrase(std::move(phrase)), left(left) {}

  Phrase phrase;
  int left = -1; // line on the left side; `beside`: the one that the next phrase on the right comes to
};
using PageHead = std::vector<HeadLine>;

// For a report that tells in its lines what it is about, or has no head.
inline PageHead ToldBelow() {
  return {[](const RcVc &) { return std::string(); }};
}
