// Whether a value is among those that a walk `within` the range would give: for what is asked of other fields than the key.
#pragma once

#include "database/records/records.h"

inline bool IsInRange(std::string_view code, const TextRange &range) {
  return PStrCompare(code, range.from) >= 0 && (IsOpen(range.to) || PStrCompare(code, range.to) <= 0);
}
inline bool IsInRange(std::int32_t number, const IntRange &range) {
  return number >= range.from && (IsOpen(range.to) || number <= range.to);
}

// The same as people type them: `A:C`, `100-200`, or one alone. Nothing typed takes all.
inline bool IsInRange(std::string_view code, std::string_view range) { return IsInRange(code, SplitRange(range)); }
inline bool IsInRange(std::int32_t number, std::string_view range) { return IsInRange(number, ParseIntRange(range)); }
