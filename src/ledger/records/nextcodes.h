// The codes proposed for new customers, suppliers and projects: the last code, counted up.
#pragma once

#include "core/m4val.h"
#include "database/records/imports.h"
#include "database/records/records.h"

// The last code in key order, empty when the register has no records.
template <class T> Str<20> LastCode() {
  Record<T> last;
  const bool isThere = ReadNthRecordFromEnd(T::number, {}, 1, last.buffer(), &last.id, true);
  return isThere ? last->Code : Str<20>();
}

// Counts `last` up to the next code that is not in use. Empty if that code would be too long.
template <class T> Str<20> NextFreeCode(std::string_view last) {
  if (textImportRuns) return {}; // imported records already have codes
  str255 code(last);
  // Codes are sorted as texts. If 9 and 10 exist, `last` is 9, and 10 has to be skipped.
  do code = IncrementCodeNumber(code);
  while (code.size() <= Str<20>::capacity && Exists<T>(code));
  return code.size() <= Str<20>::capacity ? Str<20>(code) : Str<20>();
}
