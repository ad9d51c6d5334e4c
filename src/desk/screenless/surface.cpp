/*
 * Keeps two records of one drawing: a grid of pixels, and lists of the texts, lines, pictures and
 * icons in the order of drawing. Fills, inversions and lines change pixels, while texts, pictures
 * and icons exist in the lists alone. A fill also removes the elements it covers completely, so
 * the lists follow what remains visible. The clip box limits changes of pixels and the removal of
 * elements, but scrolling ignores it.
 */
#include "desk/screenless/surface.h"

#include <algorithm>
#include <cstdlib>

namespace desk {
namespace {

// If the boxes do not meet, the result is reversed, such as left 20 and right 10. Empty() detects
// that, and loops over such a box do nothing.
Box Common(const Box &a, const Box &b) {
  return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}
bool Empty(const Box &box) { return box.left >= box.right || box.top >= box.bottom; }
bool Contains(const Box &outer, const Box &inner) {
  return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
         inner.bottom <= outer.bottom;
}

// Multiplies before halving, so that odd heights lose little: 5 letters of height 13 are 65 / 2 =
// 32 wide.
int WidthOf(Bytes text, const Font &font) { return static_cast<int>(text.size()) * font.height / 2; }
Box BoxOf(const DrawnText &text) {
  return {text.at.x, text.at.y, text.at.x + WidthOf(text.text, text.font), text.at.y + text.font.height};
}
// Right and bottom lie just outside a box, hence the 1: a line from (2, 5) to (9, 5) gets {2, 5,
// 10, 6}. The width of the line does not count.
Box BoxOf(const DrawnLine &line) {
  return {std::min(line.from.x, line.to.x), std::min(line.from.y, line.to.y), std::max(line.from.x, line.to.x) + 1,
          std::max(line.from.y, line.to.y) + 1};
}
Box BoxOf(const DrawnPicture &picture) { return picture.box; }
Box BoxOf(const DrawnIcon &icon) { return {icon.at.x, icon.at.y, icon.at.x + 32, icon.at.y + 32}; }

void Move(DrawnText &text, int dy) { text.at.y += dy; }
void Move(DrawnLine &line, int dy) { line.from.y += dy, line.to.y += dy; }
void Move(DrawnPicture &picture, int dy) { picture.box.top += dy, picture.box.bottom += dy; }
void Move(DrawnIcon &icon, int dy) { icon.at.y += dy; }

// Adds an element to the list. If the same element was drawn before, replaces it: otherwise the list would become
// longer each time the program paints the window.
template <class Drawn> void Put(std::vector<Drawn> &list, const Drawn &drawn) {
  // Elements of one kind with equal boxes count as the same, even if their content differs: "34"
  // replaces "12" at the same place and in the same font.
  std::erase_if(list, [&](const Drawn &old) { return BoxOf(old) == BoxOf(drawn); });
  list.push_back(drawn);
}

} // namespace

std::uint32_t Rgb(Colour colour) {
  switch (colour) {
  case Colour::black: return 0x000000;
  case Colour::white: return 0xFFFFFF;
  case Colour::grey: return 0x808080;
  case Colour::lightGrey: return 0xC0C0C0;
  case Colour::red: return 0xFF0000;
  case Colour::blue: return 0x0000FF;
  case Colour::paleGrey: return 0xEBEBEB;
  case Colour::edge: return 0xA0A0A0;
  case Colour::highlight: return 0x000080;
  }
  return 0;
}

ScreenlessSurface::ScreenlessSurface(int width, int height, bool keepsPixels, Colour ground)
    : width_(std::max(width, 0)), height_(std::max(height, 0)), ground_(ground) {
  // Without pixels the vector stays empty, and the drawing methods take that as the sign to skip
  // the grid.
  if (keepsPixels) pixels_.assign(static_cast<std::size_t>(width_) * height_, Rgb(ground));
}

void ScreenlessSurface::resize(int width, int height) {
  width = std::max(width, 0), height = std::max(height, 0);
  std::vector<std::uint32_t> grown(static_cast<std::size_t>(width) * height, Rgb(ground_));
  // Copies row by row, as the start of a row depends on the width: row 2 starts at 200 if the
  // width is 100, but at 240 if it is 120.
  for (int y = 0; y < std::min(height, height_); y++)
    std::copy_n(pixels_.begin() + static_cast<std::ptrdiff_t>(y) * width_, std::min(width, width_),
                grown.begin() + static_cast<std::ptrdiff_t>(y) * width);
  pixels_ = std::move(grown);
  width_ = width, height_ = height;
}

// ---- what can be seen ----------------------------------------------------------------------------------------------

bool ScreenlessSurface::shows(Bytes text) const { return find(text).has_value(); }

std::optional<Point> ScreenlessSurface::find(Bytes text) const {
  for (const DrawnText &drawn : texts)
    if (drawn.text == text) return drawn.at;
  return {};
}

std::string ScreenlessSurface::textAt(Point point) const {
  // Searches from the end, so the text drawn last wins where several overlap.
  const auto drawn = std::find_if(texts.rbegin(), texts.rend(), [&](const DrawnText &text) {
    return Contains(BoxOf(text), {point.x, point.y, point.x + 1, point.y + 1});
  });
  return drawn == texts.rend() ? std::string() : drawn->text;
}

std::string ScreenlessSurface::reading() const {
  std::vector<const DrawnText *> order;
  for (const DrawnText &text : texts) order.push_back(&text);
  std::stable_sort(order.begin(), order.end(), [](const DrawnText *a, const DrawnText *b) {
    return a->at.y != b->at.y ? a->at.y < b->at.y : a->at.x < b->at.x;
  });
  std::string all;
  for (std::size_t i = 0; i < order.size(); i++) {
    // Only exactly equal heights share a line: A at (50, 10), B at (10, 10) and C at (10, 11) give
    // "B  A", then "C" on a new line.
    if (i > 0) all += order[i]->at.y == order[i - 1]->at.y ? "  " : "\n";
    all += order[i]->text;
  }
  return all;
}

std::uint32_t ScreenlessSurface::pixel(int x, int y) const {
  if (pixels_.empty() || x < 0 || y < 0 || x >= width_ || y >= height_) return Rgb(Colour::white);
  return pixels_[static_cast<std::size_t>(y) * width_ + x];
}

// ---- drawing -------------------------------------------------------------------------------------------------------

template <class Change> void ScreenlessSurface::change(const Box &box, const Change &change) {
  if (pixels_.empty()) return;
  // Cutting to the surface first keeps every index inside the grid, whatever box or clip the
  // caller gives.
  const Box inside = Common(Common(box, {0, 0, width_, height_}), clip_.value_or(Box{0, 0, width_, height_}));
  for (int y = inside.top; y < inside.bottom; y++)
    for (int x = inside.left; x < inside.right; x++) change(pixels_[static_cast<std::size_t>(y) * width_ + x]);
}

void ScreenlessSurface::forgetUnder(const Box &box) {
  // Only what lies inside the clip is painted over. An element that sticks out of this area stays
  // in its list, as part of it can still be seen.
  const Box covered = clip_ ? Common(box, *clip_) : box;
  const auto under = [&](const auto &drawn) { return Contains(covered, BoxOf(drawn)); };
  std::erase_if(texts, under);
  std::erase_if(lines, under);
  std::erase_if(pictures, under);
  std::erase_if(icons, under);
}

void ScreenlessSurface::fill(const Box &box, Colour colour) {
  forgetUnder(box);
  change(box, [&](std::uint32_t &pixel) { pixel = Rgb(colour); });
}

void ScreenlessSurface::invert(const Box &box) {
  // Inverting the same box twice restores the pixels.
  change(box, [](std::uint32_t &pixel) { pixel ^= 0xFFFFFF; });
}

void ScreenlessSurface::line(Point from, Point to, int width, Colour colour) {
  Put(lines, {from, to, width, colour});
  // At least 1, as a line from a point to itself would otherwise divide by zero below.
  const int steps = std::max({std::abs(to.x - from.x), std::abs(to.y - from.y), 1});
  // Width 3 gives 1 before and 2 after, so x - 1 to x + 1 are painted. Width 0 still paints one
  // pixel.
  const int before = (width - 1) / 2, after = std::max(width, 1) - before;
  for (int i = 0; i <= steps && !pixels_.empty(); i++) {
    const int x = from.x + (to.x - from.x) * i / steps, y = from.y + (to.y - from.y) * i / steps;
    change({x - before, y - before, x + after, y + after}, [&](std::uint32_t &pixel) { pixel = Rgb(colour); });
  }
}

void ScreenlessSurface::text(Point topLeft, Bytes text, const Font &font, Colour ink, std::optional<Colour> ground) {
  const DrawnText drawn{topLeft, std::string(text), font, ink, ground, clip_};
  // The ground comes first, as fill() would remove the new text from the list again.
  if (ground) fill(BoxOf(drawn), *ground);
  if (text.empty() || (clip_ && Empty(Common(BoxOf(drawn), *clip_)))) return;
  Put(texts, drawn);
}

int ScreenlessSurface::textWidth(Bytes text, const Font &font) { return WidthOf(text, font); }

void ScreenlessSurface::picture(const Box &box, const Picture &picture) { Put(pictures, {box, picture}); }

void ScreenlessSurface::icon(int number, Point topLeft) { Put(icons, {number, topLeft}); }

void ScreenlessSurface::clip(std::optional<Box> box) { clip_ = box; }

void ScreenlessSurface::scroll(const Box &box, int dy) {
  const Box area = Common(box, {0, 0, width_, height_});
  // Reads from a copy, as rows already moved would otherwise be read again as sources.
  const std::vector<std::uint32_t> before = pixels_;
  // With dy = -10 in an area from 0 to 100, row 0 takes row 10, and rows 90 to 99 keep their old
  // pixels until they are painted again.
  for (int y = area.top; y < area.bottom && !pixels_.empty(); y++)
    for (int x = area.left; x < area.right; x++)
      if (y - dy >= area.top && y - dy < area.bottom)
        pixels_[static_cast<std::size_t>(y) * width_ + x] = before[static_cast<std::size_t>(y - dy) * width_ + x];
  // Elements completely inside the box move and are dropped if they then stick out: a text at
  // height 5 moved by -10 leaves a box that starts at 0. Elements that stuck out before stay where
  // they are.
  const auto move = [&](auto &list) {
    std::erase_if(list, [&](auto &drawn) {
      if (!Contains(box, BoxOf(drawn))) return false;
      Move(drawn, dy);
      return !Contains(box, BoxOf(drawn));
    });
  };
  move(texts), move(lines), move(pictures), move(icons);
}

} // namespace desk
