// Saves the position of windows for each user and window class: place, sort order of the list, page and tab.
#pragma once

#include "windows/window/window.h"

struct WindowPosition {
  Rect place; // the drawing area, in the coordinates of window definitions
  int startKey = 0, sortOrder = 0;
  int page = 1, tab = 1;
};
Rect FirstPlace(const WindowDesc &definition); // where it opens if the user has saved no position
// The position that the user has saved for the class, or `given` if there is none.
WindowPosition RestoreWindowPosition(int windowClass, const WindowPosition &given);

// A report opens its window while it runs, when a client may send its server no other request. So the position is read
// before the report starts.
void ReadReportPosition();
WindowPosition TakeReportPosition(const WindowPosition &given); // the position that was read; `given` if there is none
// When a report is run again, its new window gets the place of the old one.
void KeepReportPlace(Window window);
bool ForgetReportPlace(); // false: a new report has taken the place

// For the window and the pop-ups that it owns. Reset positions are used when the windows are opened the next time.
void SaveWindowPositions(Window window);
void ResetWindowPositions(Window window);
