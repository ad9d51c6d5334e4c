// The column layout of a report: up to eight places between the edges of the page. The calls of the report writer use 2
// to 9 for these places, 0 for the left edge and 1 for the right edge. Higher numbers are places by themselves, from 0
// at the left edge to 480 at the right one.
#pragma once

#include "registers/RcVc.h"

// The places that column numbers 2 to 9 stand for, and whether the report needs small print on paper.
struct ColumnPlaces {
  std::array<std::int16_t, 8> places{};
  bool smallPrint = false;
};
inline ColumnPlaces InSmallPrint(const RcVc &) { return {.smallPrint = true}; }

struct ColumnLayout {
  static constexpr int pageWidth = 480;

  bool named = false; // false: column numbers 0 to 9 are places across the page, too
  ColumnPlaces columns;
  int width = pageWidth; // of the medium, in its own units

  int x(int column) const; // in the units of `width`, from the left margin
};

// The column layout of the report `spec.rn`, for a medium of this width.
ColumnLayout ReportColumnLayout(const RcVc &spec, int width);
