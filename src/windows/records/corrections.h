// How a posted document, such as a ledger transaction, is corrected. The user first adds a "date row", a row that only
// has his name and the date. Then he strikes out wrong rows, and enters the right ones below the date row.
#pragma once

#include "windows/window/window.h"

constexpr int correctionRow = 2; // kind of the row with the user's name and the date, with which a correction begins

bool IsAddedRow(Window window, int row); // true for rows added since the record was stored
bool IsCorrected(Window window);         // whether the user is correcting the document

// A correction begins with a row that tells who has made it, and when. Adds this row to the document, and returns its
// number, so that the caller can fill it in. Returns -1 if the document cannot be corrected.
int BeginCorrection(Window window);

// Whether the user may strike out the row. He must have begun a correction before: if not, a message says so.
bool MayStrikeOutRow(Window window, int row);
// Whether the user has begun a correction, and so may add rows to it. If not, and if `show` is true, a message says so.
bool MayAddToCorrection(Window window, bool show);
