/*
 * Converts points to rows and columns of a character grid, and overwrites what stands there.
 */
#include "output/characterpage.h"

#include <algorithm>

constexpr int pageWidth = 485, pageHeight = 748; // the size of the page in points, in which put() gets its coordinates

void CharacterPage::put(int x, int y, int row, Side side, std::string_view text) {
  const int size = static_cast<int>(text.size());
  // On a page 80 characters wide, x = 485 gives column 80, so a right-aligned text of 10
  // characters starts at 70.
  const int column = x * width_ / pageWidth - (side == right ? size : side == centre ? size / 2 : 0);
  const int start = std::max(std::min(column, width_ - size), 0);
  const int line = std::clamp(y * lines_ / pageHeight + row, 0, lines_ - 1);
  // A longer text would run into the next line.
  text = text.substr(0, width_);
  characters_.replace(line * width_ + start, text.size(), text);
}

void CharacterPage::setLines(int lines) {
  lines_ = std::max(lines, 1);
  characters_.resize(width_ * lines_, ' ');
}
