// The column layout of a report: up to eight places between the edges of the page that its lines share. Calls name them
// by 2 to 9, the left edge by 0 and the right one by 1; larger columns count from 0 to 480 across the page.
#pragma once

#include "registers/RcVc.h"

// Places from 2 on, and whether paper needs small print for so many columns.
struct ColumnPlaces {
  std::array<std::int16_t, 8> places{};
  bool smallPrint = false;
};
inline ColumnPlaces InSmallPrint(const RcVc &) { return {.smallPrint = true}; }

struct ColumnLayout {
  static constexpr int pageWidth = 480;

  bool named = false; // without, small columns are places across the page like the others
  ColumnPlaces columns;
  int width = pageWidth; // of the medium, in its own units

  int x(int column) const; // in those units, from the left margin
};

// That of the report which the specification describes, for a medium of that width.
ColumnLayout ReportColumnLayout(const RcVc &spec, int width);
