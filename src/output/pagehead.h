// The lines at the top of report pages that show what the user has selected, such as "Invoices 100 to 200". Each line
// is made by a function, which is called a phrase (output/phrases.h).
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <string>
#include <vector>

using Phrase = std::function<std::string(const RcVc &)>; // returns the text of a line; if it is empty, there is no line

// Some of the lines at the top of each page. `{phrase}` is printed on the right, below the others there; `{3, phrase}`
// on the left, in line 3; `{beside, phrase}` on the left of the next phrase. The title, the date and the company are
// already in the first two lines.
constexpr int beside = 0;
struct HeadLine {
  template <std::convertible_to<Phrase> Right> HeadLine(Right right) : phrase(std::move(right)) {}
  HeadLine(int left, Phrase phrase) : phrase(std::move(phrase)), left(left) {}

  Phrase phrase;
  // The line on the left side, `beside`, or -1 for the right side
  int left = -1;
};
using PageHead = std::vector<HeadLine>;

// For a report that has no header, or that prints the user's selections further down, in its body.
inline PageHead ToldBelow() {
  return {[](const RcVc &) { return std::string(); }};
}
