// Which fields of a record can still be changed after it was approved. Each kind of record lists them in its business
// rules. Windows do not let the user type in other fields. When the record is stored, other fields get their old values
// back.
//
//   .approvals = {{&ExpenseVc::OKFlag, {&ExpenseVc::Comment}}},
#pragma once

#include "database/records/fieldref.h"
#include "definitions/descriptions.h"

#include <vector>

// A record is approved if the field `tick` is set, such as `OKFlag`. Then only the fields in `open` and `untyped` can
// change.
struct Approval {
  FieldPlace tick;
  std::vector<FieldPlace> open = {};
  // Fields that business rules or other programs can still change after the approval. The user cannot change them.
  std::vector<FieldPlace> untyped = {};

  bool isGivenTo(const void *record) const;
  // Restores the stored values of all fields that cannot change after the approval.
  void keep(Register number, const void *stored, void *record) const;
};
