// A page for a line printer: rows of characters, into which texts go by their places in points.
#pragma once

#include <string>
#include <string_view>

class CharacterPage {
public:
  CharacterPage(int width, int lines) : width_(width) { setLines(lines); }

  // In the middle of x it stands centred, at the right it ends there. It stays on the page, whatever x, y and row are.
  enum Side { left, centre, right };
  void put(int x, int y, int row, Side side, std::string_view text);
  void setLines(int lines); // more of them begin empty
  std::string_view line(int n) const { return std::string_view(characters_).substr(n * width_, width_); }
  int lines() const { return lines_; }

private:
  int width_, lines_ = 0;
  std::string characters_;
};
