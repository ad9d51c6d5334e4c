// What an approval leaves open. A register tells it once, in its rules, and all doors hold to it: windows before somebody
// types, and every update, wherever it comes from.
//
//   .approvals = {{&ExpenseVc::OKFlag, {&ExpenseVc::Comment}}},
#pragma once

#include "definitions/record.h"

#include <vector>

template <class T, class Field> int OffsetOf(Field T::*field) {
  static constexpr T record{};
  return static_cast<int>(reinterpret_cast<const char *>(&(record.*field)) - reinterpret_cast<const char *>(&record));
}

// A field of any record, or a column of its rows.
struct FieldPlace {
  template <class T, class Field>
  FieldPlace(Field T::*field) : offset(OffsetOf(field)), size(sizeof(Field)), isColumn(!requires { T::number; }) {}
  bool operator==(const FieldPlace &) const = default;

  int offset, size;
  bool isColumn;
};

// Once a record is stored with the tick, everything is closed but what stands here.
struct Approval {
  FieldPlace tick;
  std::vector<FieldPlace> open = {};
  // Open too, but no user types them: they follow from the others, or another program tells them.
  std::vector<FieldPlace> untyped = {};

  bool isGivenTo(const void *record) const;
  void keep(Register number, const void *stored, void *record) const; // puts back what is closed
};
