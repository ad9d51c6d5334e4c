// The lines at the top of report pages that show what the user has selected, such as "Invoices 100 to 200". Each line
// is made by a function, which is called a phrase (output/phrases.h).
#pragma once

#include "registers/RcVc.h"

#include <functional>
#include <string>
#include <vector>

using Phrase = std::function<std::string(const RcVc &)>; // returns the text of a line; if it is empty, there is no line

// Each page begins with these lines. Phrases without a line number are on the right, one below the other. A phrase with
// a line number is on the left, in that line. The title, the date and the company are already in the first two lines.
constexpr int beside = 0;
struct HeadLine {
  template <std::convertible_to<Phrase> Right> HeadLine(Right right) : phrase(std::move(right)) {}
  HeadLine(int left, Phrase phrase) : phrase(std::move(phrase)), left(left) {}

  Phrase phrase;
  // Where the phrase is printed: in this line of the left side; with `beside`, on the left of the next phrase; with -1,
  // on the right side.
  int left = -1;
};
using PageHead = std::vector<HeadLine>;

// For a report that has no header, or that prints the selections itself, further down.
inline PageHead ToldBelow() {
  return {[](const RcVc &) { return std::string(); }};
}
