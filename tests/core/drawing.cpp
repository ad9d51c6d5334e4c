/*
 * Draws through the port functions into a window in memory and checks its pixels or the texts and
 * icons it recorded. The current port is shared by all these calls: `DrawOn` or `M4SetPort`
 * chooses the window, and clipping lasts until it is restored or the port changes. Rectangles here
 * are given as top, left, bottom, right, while points put x first.
 */
#include "core/drawing.h"
#include "support/desktop.h"

#include <gtest/gtest.h>

#include <set>

namespace {

struct Drawing : testing::Test {
  TestDesktop screen;
  int window = screen.windows.open({.place = {0, 0, 100, 60}, .whiteGround = true});
  // This refers into `screen` and needs `window`, so the order of the three members matters.
  desk::ScreenlessSurface &surface = screen.windows.surface(window);

  // This body runs before the members are destroyed, so the port lets go of the window while it
  // still exists.
  ~Drawing() override { M4SetPort(0); }

  // The pixels that are not white: "x,y" of the first and of the last one, and how many there are.
  std::string drawn() const {
    // The search goes row by row, so the first pixel is the leftmost of the top row that has any.
    // With nothing drawn the result is " to : 0".
    std::string first, last;
    int count = 0;
    for (int y = 0; y < 60; y++)
      for (int x = 0; x < 100; x++)
        if (surface.pixel(x, y) != 0xFFFFFF) {
          last = std::to_string(x) + "," + std::to_string(y);
          if (count++ == 0) first = last;
        }
    return first + " to " + last + ": " + std::to_string(count);
  }
};

} // namespace

TEST_F(Drawing, LinesHaveBothTheirEnds) {
  // Both ends count: from 10 to 20 are 11 pixels. A slanting line fills the box between its ends,
  // 11 by 3 or 33 pixels for 20,12. Pens 6 and 5 draw like black and grey, pen 10 draws nothing.
  const struct {
    int pen;
    desk::Point to;
    std::string pixels;
    std::uint32_t colour;
  } cases[] = {
      {Pen::black, {20, 10}, "10,10 to 20,10: 11", 0},           {6, {10, 12}, "10,10 to 10,12: 3", 0},
      {Pen::grey, {20, 12}, "10,10 to 20,12: 33", 0x808080},     {5, {20, 10}, "10,10 to 20,10: 11", 0x808080},
      {Pen::lightGrey, {11, 11}, "10,10 to 11,11: 4", 0xC0C0C0}, {10, {20, 12}, " to : 0", 0xFFFFFF},
  };
  for (const auto &[pen, to, pixels, colour] : cases) {
    const DrawOn port(window);
    PortPenKind(pen);
    PortMoveTo(10, 10);
    PortLineTo(to.x, to.y);
    EXPECT_EQ(drawn(), pixels) << pen;
    EXPECT_EQ(surface.pixel(10, 10), colour) << pen;
    PortFillRect({0, 0, 60, 100}, Pen::white);
  }
}

TEST_F(Drawing, FramesLieInsideAndFillingsKnowFourPatterns) {
  const DrawOn port(window);
  // The box is 20 wide and 10 high. A frame of one pixel has 2 * 20 + 2 * 8 = 56, one of two
  // pixels has 200 - 16 * 6 = 104.
  PortFrameRect({10, 10, 20, 30}, 0);
  EXPECT_EQ(drawn(), "10,10 to 29,19: 56");
  PortFrameRect({10, 10, 20, 30}, 2);
  EXPECT_EQ(drawn(), "10,10 to 29,19: 104");
  PortFillRect({0, 0, 60, 100}, 5);
  EXPECT_EQ(drawn(), "10,10 to 29,19: 104");
  // Drawing the focus a second time takes it away again.
  DrawFocusRectInWindow(window, {0, 0, 60, 100});
  DrawFocusRectInWindow(window, {0, 0, 60, 100});
  EXPECT_EQ(drawn(), "10,10 to 29,19: 104");
}

TEST_F(Drawing, ThePortGoesBackToTheWindowBefore) {
  const int other = screen.windows.open({.place = {0, 0, 50, 50}});
  M4SetPort(window);
  PortClipToRect({0, 0, 10, 10});
  {
    const DrawOn port(other);
    PortSetTextStyle({.bold = true, .inverse = true});
    PortDrawText(11, 21, "there");
  }
  EXPECT_EQ(M4GetPort(), window);
  PortFillRect({0, 0, 60, 100}, Pen::black); // no clipping any more
  EXPECT_EQ(drawn(), "0,0 to 99,59: 6000");
  const desk::DrawnText &text = screen.windows.surface(other).texts.at(0);
  EXPECT_EQ(text.at, (desk::Point{10, 10}));
  EXPECT_TRUE(text.font.bold);
  EXPECT_EQ(text.ink, desk::Colour::white);

  M4SetPort(desk::lowerBar);
  PortDrawText(11, 21, "status");
  EXPECT_TRUE(screen.windows.surface(desk::lowerBar).shows("status"));

  // With port 0 drawing has no effect, so the white filling leaves all 100 * 60 pixels black.
  M4SetPort(0);
  PortDrawText(11, 21, "nowhere");
  PortFillRect({0, 0, 60, 100}, Pen::white);
  EXPECT_EQ(drawn(), "0,0 to 99,59: 6000");
}

TEST_F(Drawing, ClippingEndsAtItsRestore) {
  const DrawOn port(window);
  // Each call returns the clipping before it, so `outer` holds the box from 5 to 10, which leaves
  // 5 * 5 = 25 pixels.
  const PortClip none = PortClipToRect({5, 5, 10, 10});
  const PortClip outer = PortClipToRect({0, 0, 2, 2});
  PortRestoreClip(outer);
  PortFillRect({0, 0, 60, 100}, Pen::black);
  EXPECT_EQ(drawn(), "5,5 to 9,9: 25");
  PortRestoreClip(none);
  PortDrawIconCaption(7, 50, 20, "Sales");
  EXPECT_EQ(surface.icons.at(0).at, (desk::Point{34, 4}));
  EXPECT_EQ(surface.find("Sales"), (desk::Point{34, 37}));
}
