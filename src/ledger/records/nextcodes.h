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

// The next code after `last` that is not in use. Codes are sorted as texts: if 9 and 10 exist, the last one is 9, and
// the next free one is 11. Empty if the code would be too long, and during an import, as imported records have codes.
template <class T> Str<20> NextFreeCode(std::string_view last) {
  if (textImportRuns) return {};
  str255 code(last);
  do code = IncrementCodeNumber(code);
  while (code.size() <= Str<20>::capacity && Exists<T>(code));
  return code.size() <= Str<20>::capacity ? Str<20>(code) : Str<20>();
}
