// What a row has from the header follows when that is corrected; what somebody has typed there stays.
//
// The row is filled twice, as the header was and as it is now. A field that has what the old header brings takes what the
// new one brings:
//
//   Follow(row, Filled(before, row), Filled(document, row), &Row::Price, &Row::VATCode);
#pragma once

template <class Row, class... Fields>
void Follow(Row &row, const Row &was, const Row &is, Fields Row::*...fields) {
  ((row.*fields == was.*fields ? void(row.*fields = is.*fields) : void()), ...);
}
