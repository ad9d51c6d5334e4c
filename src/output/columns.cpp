#include "output/columns.h"

#include <vector>

namespace {

constexpr std::int16_t afterObjects = -1; // the ledger listings make room for what stands before the text
constexpr std::int16_t withoutObjects = 130;
constexpr int generalLedger = 6;

struct ReportPlaces {
  std::array<std::int16_t, 8> places;
  std::vector<std::pair<int, int>> reports; // from, to
  bool smallPrint = false;
};
// clang-format off
const ReportPlaces reportPlaces[] = {
    // 2    3    4    5             6    7    8    9
    {{430}, {{1, 1}, {88, 89}}},
    {{ 80, 320}, {{3, 3}}},
    {{ 76, 335, 400, 465, afterObjects, 130, 412, 280}, {{6, 6}}},
    {{ 80, 288, 384, 465, afterObjects, 140, 412, 220}, {{15, 15}, {65, 65}, {112, 112}}},
    {{ 90, 288, 384}, {{8, 8}, {10, 12}, {77, 77}, {80, 80}, {90, 90}, {113, 113}}},
    {{ 60, 288, 384, 293,          140,   0,   0, 220}, {{9, 9}, {14, 14}, {18, 18}, {34, 35}, {93, 93}, {168, 168}}},
    {{100, 200, 384}, {{13, 13}}},
    {{  0, 288, 384, 336}, {{16, 16}, {57, 57}}},
    {{ 50, 288, 384, 480,           15}, {{19, 22}, {33, 33}, {37, 51}, {60, 60}, {63, 63}}},
    {{ 80, 280}, {{27, 27}}},
    {{100, 200, 384,   0,          288}, {{28, 28}}},
    {{ 60, 288, 384}, {{30, 30}}},
    {{404, 328, 252, 430}, {{54, 54}, {64, 64}, {81, 81}, {110, 110}, {118, 118}}},
    {{ 24, 250, 296, 342,          388, 434, 204, 158}, {{61, 61}}, true},
    {{}, {{83, 83}, {174, 174}}, true},
};
// clang-format on

const ReportPlaces *PlacesOf(int report) {
  for (const ReportPlaces &row : reportPlaces)
    for (const auto &[from, to] : row.reports)
      if (report >= from && report <= to) return &row;
  return nullptr;
}

std::int16_t PlaceAfterObjects(const RcVc &spec) {
  if (!spec.SelText6.empty() || spec.Opt4) return 200;
  return spec.Opt7 == 1 ? 190 : withoutObjects;
}

} // namespace

int ColumnLayout::x(int column) const {
  int place = column;
  if (named && column >= 0 && column <= 9) place = column == 0 ? 0 : column == 1 ? pageWidth : places[column - 2];
  return place * width / pageWidth;
}

ColumnLayout ReportColumnLayout(const RcVc &spec, int width) {
  ColumnLayout layout{.named = true, .width = width};
  const ReportPlaces *row = PlacesOf(spec.rn);
  if (!row) return layout;
  layout.places = row->places;
  layout.smallPrint = row->smallPrint || (spec.rn == generalLedger && PlaceAfterObjects(spec) > withoutObjects);
  std::replace(layout.places.begin(), layout.places.end(), afterObjects, PlaceAfterObjects(spec));
  return layout;
}
