// Which fields can still be changed once a record is approved. A register lists them in its rules. Windows look there
// before the user types, and every update restores all other fields, wherever it comes from.
//
//   .approvals = {{&ExpenseVc::OKFlag, {&ExpenseVc::Comment}}},
#pragma once

#include "database/records/fieldref.h"
#include "definitions/descriptions.h"

#include <vector>

// Once a record is stored with `tick` set (such as `OKFlag`), only the fields listed here can be changed.
struct Approval {
  FieldPlace tick;
  std::vector<FieldPlace> open = {};
  // These stay open too, but users do not type them: they follow from other fields, or another program sends them.
  std::vector<FieldPlace> untyped = {};

  bool isGivenTo(const void *record) const;
  void keep(Register number, const void *stored, void *record) const; // restores all fields but the open ones
};
