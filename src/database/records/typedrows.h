// Functions for the rows of any register, while a user edits them or when another program sends them as text.
#pragma once

#include "database/records/openedrecord.h"

// Returns the offset of the field that says what a row is about, such as the item; -1: none. It is the first row field
// in `typedFields` (rules.h) that is not an amount.
int SubjectOfRows(Register number);

// Call this before a row is deleted. It clears the item or account of the row, so that the business rules update the
// fields that depend on it.
void EmptyRow(Register number, void *record, int row, OpenedRecord &opened);
