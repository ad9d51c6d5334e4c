// Documents that were posted are not changed but corrected: the user adds a row that tells who does it and when, strikes
// out rows that are wrong, and enters right ones below.
#pragma once

#include "windows/window/window.h"

constexpr int correctionRow = 2; // its kind

bool IsAddedRow(Window window, int row); // since the record was stored
bool IsCorrected(Window window);         // the first row that was added begins a correction

// Puts the row there, for the caller to fill in. -1: the record cannot be changed, or is a new one.
int BeginCorrection(Window window);

// They tell the user what is missing when `show` is set.
bool MayStrikeOutRow(Window window, int row);
bool MayAddToCorrection(Window window, bool show);
