// Scrolling of rows, lists, reports and forms by the scroll bars of a window.
#pragma once

#include "windows/window/window.h"

// What the user does with a scroll bar. Thumb positions count from 1, as the bar shows them.
void ScrollView(Window window, desk::ControlId bar, desk::ScrollStep step, int position);
// The same for the first scroll bar, by keys and commands.
void ScrollWindowView(Window window, desk::ScrollStep step);

// The first row to show. What would leave an empty row at the end, or go above the first, is corrected. The answer is by
// how many rows it has moved; the caller paints.
int ScrollTo(Window window, int item, std::int32_t first);
void ScrollMatrixTo(Window window, std::int32_t first);
void ScrollMatrixRowIntoView(Window window, int row); // as little as needed

void UpdateScrollBars(Window window); // to what the window shows
