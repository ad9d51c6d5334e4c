// Scrolling of rows, lists, reports and forms by the scroll bars of a window.
#pragma once

#include "windows/window/window.h"

// Called when the user moves a scroll bar. `position` of the thumb counts from 1.
void ScrollView(Window window, desk::ControlId bar, desk::ScrollStep step, int position);
// Scrolls by the first scroll bar of the window, for keys and commands.
void ScrollWindowView(Window window, desk::ScrollStep step);

// Sets the first visible row, within the scroll bar's range. Returns how many rows it has moved. The caller paints.
int ScrollTo(Window window, int item, std::int32_t first);
void ScrollMatrixTo(Window window, std::int32_t first);
void ScrollMatrixRowIntoView(Window window, int row); // scrolls no further than needed

void UpdateScrollBars(Window window); // sets them to what the window shows
