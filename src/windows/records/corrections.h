// How a posted document, such as a ledger transaction, is corrected. The user first adds a "date row", a row that only
// has his name and the date. Then he strikes out wrong rows, and enters the right ones below the date row.
#pragma once

#include "windows/window/window.h"

constexpr int correctionRow = 2; // kind of the row with the user's name and the date, with which a correction begins

bool IsAddedRow(Window window, int row); // true for rows added since the record was stored
bool IsCorrected(Window window);         // true if the user has begun a correction with BeginCorrection()

// Adds a row for the user's name and the date, and returns its number. The caller fills it in. Returns -1 if the user
// may not change the record, or if the record is new.
int BeginCorrection(Window window);

// Whether the user may strike out this row, and whether he may add rows. He may do neither before BeginCorrection(). If
// the answer is no, MayStrikeOutRow always shows a message, MayAddToCorrection only if `show` is true.
bool MayStrikeOutRow(Window window, int row);
bool MayAddToCorrection(Window window, bool show);
