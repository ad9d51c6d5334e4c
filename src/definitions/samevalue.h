// Whether a field has the same value in two records.
#pragma once

#include "definitions/descriptions.h"

#include <algorithm>
#include <cstring>

// `a` and `b` point to the field in the two records. Bytes behind the end of a text are ignored.
inline bool IsSameValue(const FieldDesc &field, const void *a, const void *b) {
  int used = field.storage();
  if (IsTextType(field.type))
    used = std::min(1 + *static_cast<const std::uint8_t *>(a), used); // the first byte is the length of the text
  return std::memcmp(a, b, static_cast<std::size_t>(used)) == 0;
}
