// Scrolling of rows, lists, reports and forms by the scroll bars of a window.
#pragma once

#include "windows/window/window.h"

// Called when the user moves a scroll bar. `position` of the thumb counts from 1.
void ScrollView(Window window, desk::ControlId bar, desk::ScrollStep step, int position);
// Called when a key or command scrolls the window: moves its first scroll bar.
void ScrollWindowView(Window window, desk::ScrollStep step);

// Sets the first visible row, within the range of scroll bar `item`. Returns by how many rows this has scrolled. The
// caller has to paint them.
int ScrollTo(Window window, int item, std::int32_t first);
void ScrollMatrixTo(Window window, std::int32_t first);
void ScrollMatrixRowIntoView(Window window, int row); // scrolls no further than needed

void UpdateScrollBars(Window window); // shows the current ranges and positions in the window's scroll bars
