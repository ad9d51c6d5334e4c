// The columns of a report. The calls of the report writer take a column number: 0 is the left edge of the page, 1 the
// right edge, and 2 to 9 are positions that each report defines. From 10 on, the number is itself a position: the page
// is 480 units wide.
#pragma once

#include "registers/RcVc.h"

// The positions for column numbers 2 to 9, on a page that is 480 units wide. `smallPrint`: whether the report needs
// small print on paper.
struct ColumnPlaces {
  std::array<std::int16_t, 8> places{};
  bool smallPrint = false;
};
inline ColumnPlaces InSmallPrint(const RcVc &) { return {.smallPrint = true}; }

struct ColumnLayout {
  static constexpr int pageWidth = 480;

  // Whether the column numbers 0 to 9 have a special meaning: 0 and 1 are the edges of the page, and 2 to 9 are looked
  // up in `columns`. If not, they are positions, as all other numbers are.
  bool named = false;
  ColumnPlaces columns;
  int width = pageWidth; // of the paper or window: in dots, pixels or characters

  int x(int column) const; // distance of the column from the left margin
};

// `width` is that of the paper or window, in dots, pixels or characters. ColumnLayout::x uses the same unit.
ColumnLayout ReportColumnLayout(const RcVc &spec, int width);
