// The codes that new customers, suppliers and projects propose: they count on.
#pragma once

#include "core/m4val.h"
#include "database/records/imports.h"
#include "database/records/records.h"

// The last one by the key, empty when there is none.
template <class T> Str<20> LastCode() {
  Record<T> last;
  const bool isThere = ReadNthRecordFromEnd(T::number, {}, 1, last.buffer(), &last.id, true);
  return isThere ? last->Code : Str<20>();
}

// The next one that nobody has. Keys put 9 after 10, so the one that follows may be taken. Empty when it would be too long,
// and for the records of a file, which bring their codes.
template <class T> Str<20> NextFreeCode(std::string_view last) {
  if (textImportRuns) return {};
  str255 code(last);
  do code = IncrementCodeNumber(code);
  while (code.size() <= Str<20>::capacity && Exists<T>(code));
  return code.size() <= Str<20>::capacity ? Str<20>(code) : Str<20>();
}
