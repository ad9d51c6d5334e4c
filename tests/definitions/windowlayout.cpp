// How the fields of a form and the columns of rows share the width of a window.
#include "definitions/compiler/formlayout.h"
#include "definitions/compiler/windowcolumns.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>

using testing::ElementsAre;

namespace {

constexpr FormPlace box(int caption, int width) { return {.caption = caption, .width = width, .height = formLine}; }

template <std::size_t count> std::vector<int> Xs(const std::array<FormPlace, count> &form) {
  std::vector<int> xs;
  for (const FormPlace &place : form) xs.push_back(place.x);
  return xs;
}
template <std::size_t count> std::vector<int> Lines(const std::array<FormPlace, count> &form) {
  std::vector<int> lines;
  for (const FormPlace &place : form) lines.push_back(place.y / formLine);
  return lines;
}

} // namespace

TEST(Form, IsReadInColumnsWhoseBoxesBeginOnOneLine) {
  std::array form{box(40, 100), box(60, 80), box(30, 50), box(10, 50), box(0, 90)};
  const FormSize size = ArrangeForm(form, 2);
  EXPECT_THAT(Lines(form), ElementsAre(0, 1, 2, 0, 1));
  EXPECT_THAT(Xs(form), ElementsAre(66, 66, 66, 66 + 100 + 20 + 16, 66 + 100 + 20 + 16));
  EXPECT_EQ(size.width, 202 + 90);
  EXPECT_EQ(size.height, 3 * formLine);
}

TEST(Form, IsAsLowAsItsWidthAllows) {
  std::array form{box(20, 100), box(20, 100), box(20, 100), box(20, 100)};
  EXPECT_EQ(FitForm(form, 1000).height, formLine);
  EXPECT_EQ(FitForm(form, 300).height, 2 * formLine);
  EXPECT_EQ(FitForm(form, 50).height, 4 * formLine);
  EXPECT_EQ(StackForm(form, 4 * formLine).width, 126);
  EXPECT_EQ(StackForm(form, 3 * formLine).width, 2 * 126 + 20);
}

TEST(Form, KeepsTogetherWhatBelongsTogether) {
  std::array address{box(30, 90), box(30, 90), box(0, 90), box(0, 90), box(30, 90), box(30, 90)};
  address[2].goesOn = address[3].goesOn = true;
  ArrangeForm(address, 2);
  EXPECT_THAT(Lines(address), ElementsAre(0, 1, 2, 3, 0, 1));

  std::array pairs{box(0, 80), box(25, 60), box(0, 120), box(25, 60), box(0, 50)};
  pairs[1].beside = pairs[3].beside = true;
  ArrangeForm(pairs, 1);
  EXPECT_THAT(Lines(pairs), ElementsAre(0, 0, 1, 1, 2));
  EXPECT_EQ(pairs[1].x, pairs[3].x);
  EXPECT_GT(pairs[3].x, 120 + 25);
}

TEST(Columns, GrowInOnePlaceWithTheWindow) {
  const std::array widths{50, 100, 40, 30};
  EXPECT_THAT(ShareColumns(widths, 1, 400), ElementsAre(0, 50, -70, -30));
  EXPECT_THAT(ShareColumns(widths, -1, 440), ElementsAre(0, 100, 300, 380));
}

TEST(Columns, TakeFromTheWidestWhenThereIsLittleRoom) {
  std::array widths{50, 200, 120, 90};
  NarrowColumns(widths, std::array{50, 60, 110, 30}, 330);
  EXPECT_THAT(widths, ElementsAre(50, 85, 110, 85));
}
