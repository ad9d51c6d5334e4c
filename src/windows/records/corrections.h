// A posted document is not changed but corrected. The user adds a date row with his name and the date, strikes out
// wrong rows, and enters the right ones below it.
#pragma once

#include "windows/window/window.h"

constexpr int correctionRow = 2; // kind of the row that begins a correction

bool IsAddedRow(Window window, int row); // true for rows added since the record was stored
bool IsCorrected(Window window);         // true if the first added row is a date row

// Inserts the date row and returns its place, so that the caller can fill it in. -1: the record may not be changed or
// is a new one.
int BeginCorrection(Window window);

// Whether the user may strike out this row, or add rows to the correction. If he has to insert a date row first, a
// message says so; in MayAddToCorrection only with `show`.
bool MayStrikeOutRow(Window window, int row);
bool MayAddToCorrection(Window window, bool show);
