// How a posted document, such as a ledger transaction, is corrected. The user first adds a date row, which has his name
// and the date. Then he strikes out wrong rows, and enters the right ones below the date row.
#pragma once

#include "windows/window/window.h"

constexpr int correctionRow = 2; // kind of the row that begins a correction

bool IsAddedRow(Window window, int row); // true for rows added since the record was stored
bool IsCorrected(Window window);         // true if the first added row is a date row

// Inserts the date row and returns its number, so that the caller can fill it in. -1: the record may not be changed, or
// it is new.
int BeginCorrection(Window window);

// Whether the user may strike out this row, or add rows. Without a date row he may do neither: then MayStrikeOutRow
// shows a message, and MayAddToCorrection only with `show`.
bool MayStrikeOutRow(Window window, int row);
bool MayAddToCorrection(Window window, bool show);
