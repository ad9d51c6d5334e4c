/*
 * Fills byte ranges with zeros, in one record or row by row.
 */
#include "database/engine/gaps.h"

#include "database/engine/bytes.h"

#include <algorithm>

void ClearGaps(const std::vector<Gap> &gaps, std::uint8_t *data) {
  for (const Gap &gap : gaps) std::fill(data + gap.begin, data + gap.end, 0);
}

void ClearGapsOfRows(const RowDesc &rows, std::uint8_t *data, std::int32_t size) {
  for (; rows.size > 0 && size >= rows.size; data += rows.size, size -= rows.size) {
    // The first two bytes select the gaps, counted from 1; rows of other kinds stay as they are.
    const int kind = rows.kinds > 1 ? Get16(data) : 1;
    if (kind >= 1 && kind <= std::ssize(rows.gaps)) ClearGaps(rows.gaps[kind - 1], data);
  }
}
