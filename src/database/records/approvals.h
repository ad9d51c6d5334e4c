// What an approval leaves open. A register tells it once, in its rules, and all doors hold to it: windows before somebody
// types, and every update, wherever it comes from.
//
//   .approvals = {{&ExpenseVc::OKFlag, {&ExpenseVc::Comment}}},
#pragma once

#include "database/records/fieldref.h"
#include "definitions/descriptions.h"

#include <vector>

// Once a record is stored with the tick, everything is closed but what stands here.
struct Approval {
  FieldPlace tick;
  std::vector<FieldPlace> open = {};
  // Open too, but no user types them: they follow from the others, or another program tells them.
  std::vector<FieldPlace> untyped = {};

  bool isGivenTo(const void *record) const;
  void keep(Register number, const void *stored, void *record) const; // puts back what is closed
};
