// Whether a value is in a range that the user typed. Reports use this to leave out records. If the field is part of the
// key by which a report reads its records, `Walk(...).within(range)` is faster (typed.h).
#pragma once

#include "database/records/records.h"

inline bool IsInRange(std::string_view code, const TextRange &range) {
  return PStrCompare(code, range.from) >= 0 && (IsOpen(range.to) || PStrCompare(code, range.to) <= 0);
}
inline bool IsInRange(std::int32_t number, const IntRange &range) {
  return number >= range.from && (IsOpen(range.to) || number <= range.to);
}

// Whether the value is in a range as the user types it: `A:C`, `100-200` or a single value. An empty text includes all
// values.
inline bool IsInRange(std::string_view code, std::string_view range) { return IsInRange(code, SplitRange(range)); }
inline bool IsInRange(std::int32_t number, std::string_view range) { return IsInRange(number, ParseIntRange(range)); }
