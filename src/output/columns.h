// The column layout of a report. The calls of the report writer take a column number: 0 is the left edge of the page, 1
// the right edge, and 2 to 9 are up to eight places that each report defines. A higher number is itself a place: 480 is
// the right edge.
#pragma once

#include "registers/RcVc.h"

// The places for column numbers 2 to 9, and whether the report needs small print on paper.
struct ColumnPlaces {
  std::array<std::int16_t, 8> places{};
  bool smallPrint = false;
};
inline ColumnPlaces InSmallPrint(const RcVc &) { return {.smallPrint = true}; }

struct ColumnLayout {
  static constexpr int pageWidth = 480;

  bool named = false; // false: column numbers 0 to 9 are also places in units of pageWidth
  ColumnPlaces columns;
  int width = pageWidth; // width of the medium, in its own units

  int x(int column) const; // in the units of `width`, from the left margin
};

// The column layout of the report `spec.rn`, for a medium of this width.
ColumnLayout ReportColumnLayout(const RcVc &spec, int width);
