// A surface that remembers what can be seen on it: pixels, texts, lines, pictures.
#pragma once

#include "desk/desktop.h"

namespace desk {

std::uint32_t Rgb(Colour colour); // 0xRRGGBB

struct DrawnText {
  Point at; // top left corner of the text
  std::string text;
  Font font;
  Colour ink;
  std::optional<Colour> ground;
  std::optional<Box> clip; // if set, only the part inside this box was drawn
};
struct DrawnLine {
  Point from, to;
  int width;
  Colour colour;
};
struct DrawnPicture {
  Box box;
  Picture picture;
};
struct DrawnIcon {
  int number;
  Point at;
};

// Remembers what a user would see: when an area is filled, the elements under it are removed from the lists.
class ScreenlessSurface : public Surface {
public:
  ScreenlessSurface(int width, int height, bool keepsPixels, Colour ground = Colour::white);

  std::vector<DrawnText> texts;
  std::vector<DrawnLine> lines;
  std::vector<DrawnPicture> pictures;
  std::vector<DrawnIcon> icons;

  bool shows(Bytes text) const;                // whether exactly this text was drawn
  std::optional<Point> find(Bytes text) const; // where this text was drawn
  std::string textAt(Point point) const;       // the text that was drawn at this point
  // All texts from top to bottom. Texts at the same height are in one line, with two blanks between them.
  std::string reading() const;
  // Returns the colour as 0xRRGGBB, as if no letters and pictures were drawn. Printed pages keep no pixels: there, the
  // result is always white. It is white outside the surface, too.
  std::uint32_t pixel(int x, int y) const;
  void resize(int width, int height); // keeps what was drawn

  void fill(const Box &, Colour) override;
  void invert(const Box &) override;
  void line(Point from, Point to, int width, Colour) override;
  void text(Point topLeft, Bytes, const Font &, Colour ink, std::optional<Colour> ground) override;
  int textWidth(Bytes, const Font &) override; // each character is half as wide as high
  int textHeight(const Font &font) override { return font.height; }
  void picture(const Box &, const Picture &) override;
  void icon(int number, Point topLeft) override;
  void clip(std::optional<Box>) override;
  void scroll(const Box &, int dy) override;

private:
  template <class Change> void change(const Box &box, const Change &change);
  void forgetUnder(const Box &box);

  int width_, height_;
  Colour ground_;
  std::vector<std::uint32_t> pixels_;
  std::optional<Box> clip_;
};

} // namespace desk
