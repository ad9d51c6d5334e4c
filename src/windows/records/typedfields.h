// After the user has typed into a field, fills in the fields that depend on it, such as the price after the item. Each
// register has a function `typed` for this (database/records/rules.h). A window's own functions (WindowRules) only add
// beeps, warnings, questions and new rows.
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

// Fills in the fields that depend on `field` once more, although `field` has not changed. So the user gets a customer's
// name back that he has deleted, if he types the same customer code again.
void FollowAgain(Window window, FieldRef field);
OpenedRecord &OpenedIn(Window window); // the record as it was before the user's changes, and which fields he has typed
// Updates the totals after a row was added or deleted.
void SumUpShown(Window window);
