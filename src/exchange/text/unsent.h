// What the documents that other programs send have in common.
#pragma once

template <class Field> void FillIn(Field &field, const Field &value) {
  if constexpr (std::is_same_v<Field, m4val>) {
    if (field.isBlank()) field = value;
  } else {
    if (field.empty()) field = value;
  }
}
