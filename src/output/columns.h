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

  bool named = false; // false: column numbers 0 to 9 have no special meaning, and are positions, too
  ColumnPlaces columns;
  int width = pageWidth; // of the paper or window: in dots, pixels or characters

  int x(int column) const; // in the units of `width`, from the left margin
};

ColumnLayout ReportColumnLayout(const RcVc &spec, int width);
