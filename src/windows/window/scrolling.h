// Scrolling of rows, lists, reports and forms by the scroll bars of a window.
#pragma once

#include "windows/window/window.h"

// Called when the user moves a scroll bar. `position` of the thumb counts from 1.
void ScrollView(Window window, desk::ControlId bar, desk::ScrollStep step, int position);
// Called when a key or command scrolls the window: moves its first scroll bar.
void ScrollWindowView(Window window, desk::ScrollStep step);

// Example: row 15 is at the top of the window. ScrollTo(window, item, 20) sets the position of the scroll bar to 20,
// and returns 5. The caller then has to paint the rows again, as they have moved by 5.
int ScrollTo(Window window, int item, std::int32_t first);
void ScrollMatrixTo(Window window, std::int32_t first);
void ScrollMatrixRowIntoView(Window window, int row); // scrolls no further than needed

void UpdateScrollBars(Window window); // shows the current ranges and positions in the window's scroll bars
