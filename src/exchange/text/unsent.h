// What the documents that other programs send have in common, of sales and of purchases.
#pragma once

#include "exchange/text/layouts.h"

#include <cstring>

// Takes over the fields of the header that nobody has sent.
template <class T> void TakeUnsentFields(T &document, const T &from, const SentFields &sent) {
  for (const FieldDesc &field : DescribeRecord(T::number).fields) {
    const bool isStored = !IsHandleType(field.type) && field.type != ftSecondName && field.storage() > 0;
    if (isStored && !sent.has(field))
      std::memcpy(reinterpret_cast<std::byte *>(&document) + field.offset,
                  reinterpret_cast<const std::byte *>(&from) + field.offset, field.storage());
  }
}

template <class Field> void FillIn(Field &field, const Field &value) {
  if constexpr (std::is_same_v<Field, m4val>) {
    if (field.isBlank()) field = value;
  } else {
    if (field.empty()) field = value;
  }
}
