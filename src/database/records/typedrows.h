// Rows of a record that a user edits or a text sends, for any register.
#pragma once

#include "database/records/openedrecord.h"

// The offset of the column that says what a row is about, such as the item: the first column in `typedFields` that is
// not an amount. -1: none.
int SubjectOfRows(Register number);

// Call this before a row is deleted. It clears the row's item (see SubjectOfRows), so that the rules update everything
// that was filled in for it.
void EmptyRow(Register number, void *record, int row, OpenedRecord &opened);
