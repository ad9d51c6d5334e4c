// A page for a line printer: rows of characters. Texts are placed by coordinates in points.
#pragma once

#include <string>
#include <string_view>

class CharacterPage {
public:
  CharacterPage(int width, int lines) : width_(width) { setLines(lines); }

  // Whether x is the left edge, the middle or the right edge of the text. A text that would leave the page is moved
  // back onto it.
  enum Side { left, centre, right };
  void put(int x, int y, int row, Side side, std::string_view text);
  void setLines(int lines); // added lines are empty
  std::string_view line(int n) const { return std::string_view(characters_).substr(n * width_, width_); }
  int lines() const { return lines_; }

private:
  int width_, lines_ = 0;
  std::string characters_;
};
