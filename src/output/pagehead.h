// The lines at the top of report pages that show what the user has selected. Each of them is made by a phrase
// (output/phrases.h).
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <string>
#include <vector>

using Phrase = std::function<std::string(const RcVc &)>; // an empty text: no line

// Phrases without a line number stand on the right side, one below the other; those with a line number stand on the
// left. An empty phrase takes no line. The first line of the page has the title and the date, the second one has the
// company on the left.
constexpr int beside = 0;
struct HeadLine {
  template <std::convertible_to<Phrase> Right> HeadLine(Right right) : phrase(std::move(right)) {}
  HeadLine(int left, Phrase phrase) : phrase(std::move(phrase)), left(left) {}

  Phrase phrase;
  int left = -1; // line on the left side; `beside`: the line that the next phrase on the right gets
};
using PageHead = std::vector<HeadLine>;

// For a report that has no header, or that shows the selections in its own lines instead.
inline PageHead ToldBelow() {
  return {[](const RcVc &) { return std::string(); }};
}
