// The lines at the top of report pages that show what the user has selected, such as "Invoices 100 to 200". Each line
// is made by a function, which is called a phrase (output/phrases.h).
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <string>
#include <vector>

using Phrase = std::function<std::string(const RcVc &)>; // returns the text of a line; if it is empty, there is no line

// A line at the top of each page, below the title. `phrase` returns its text.
//   {phrase}          on the right side of the page, in the next free line
//   {3, phrase}       on the left side, in line 3 (the title is line 0, the name of the company line 1)
//   {beside, phrase}  on the left side, in the same line as the next phrase on the right
constexpr int beside = 0;
struct HeadLine {
  template <std::convertible_to<Phrase> Right> HeadLine(Right right) : phrase(std::move(right)) {}
  HeadLine(int left, Phrase phrase) : phrase(std::move(phrase)), left(left) {}

  Phrase phrase;
  int left = -1; // which line on the left side; -1: printed on the right side
};
using PageHead = std::vector<HeadLine>;

// An empty page head, for reports that need none.
inline PageHead ToldBelow() {
  return {[](const RcVc &) { return std::string(); }};
}
