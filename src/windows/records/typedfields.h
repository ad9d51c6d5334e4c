// Fills in other fields after the user has typed one, such as the price after the item. The register's function `typed`
// does this (database/records/rules.h). A window's own functions (WindowRules) only add what a user needs: beeps,
// warnings, questions, and rows that are inserted for him.
#pragma once

#include "database/records/fieldref.h"
#include "definitions/buffers.h"
#include "windows/window/window.h"

#include <optional>

// Create a TypedField before the field gets its new value, and call follow() afterwards.
class TypedField {
public:
  TypedField(Window window, FieldRef field);
  // Fills in the other fields, updates the totals and repaints.
  void follow() const;
  // The record before the change; null for settings.
  const void *before() const { return before_ ? before_->get() : nullptr; }

private:
  Window window_;
  FieldRef field_;
  std::optional<RecordBuffer> before_;
};

// Fills in the fields that depend on `field` again, although its value has not changed. For example, the user may have
// deleted the name that a code had filled in.
void FollowAgain(Window window, FieldRef field);
OpenedRecord &OpenedIn(Window window); // the record as it was opened, and which fields were typed since
// Updates the totals after a row was added or deleted.
void SumUpShown(Window window);
