#include "output/columns.h"

#include "output/runs.h"

int ColumnLayout::x(int column) const {
  int place = column;
  if (named && column >= 0 && column <= 9)
    place = column == 0 ? 0 : column == 1 ? pageWidth : columns.places[column - 2];
  return place * width / pageWidth;
}

ColumnLayout ReportColumnLayout(const RcVc &spec, int width) {
  const Run *run = reports.find(spec.rn);
  return {.named = true, .columns = run && run->columns ? run->columns(spec) : ColumnPlaces(), .width = width};
}
