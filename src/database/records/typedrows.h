// Rows of a record that is being typed, whichever register it is of.
#pragma once

#include "database/records/openedrecord.h"

// The column that says what a row is about, such as the item, by its place in the row: the first of `typedFields` that is no
// amount. -1 for none.
int SubjectOfRows(Register number);

// Before a row goes: whatever has followed from it follows, as when somebody empties it.
void EmptyRow(Register number, void *record, int row, OpenedRecord &opened);
