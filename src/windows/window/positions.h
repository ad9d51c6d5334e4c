// Every user finds his windows where he left them: place, order of the list, page and tab are kept for each class.
#pragma once

#include "windows/window/window.h"

struct WindowPosition {
  Rect place; // of the area that the window draws on, in the coordinates of definitions
  int startKey = 0, sortOrder = 0;
  int page = 1, tab = 1;
};
Rect FirstPlace(const WindowDesc &definition); // before the user has moved it
// What the user saved for the class; without that, the position as it is given.
WindowPosition RestoreWindowPosition(int windowClass, const WindowPosition &given);

// A report opens its window while it runs, when nothing else may be asked of a server: its position is read before.
void ReadReportPosition();
WindowPosition TakeReportPosition(const WindowPosition &given); // once
// One that is run again takes the place of its window.
void KeepReportPlace(Window window);
bool ForgetReportPlace(); // false: a report has taken it

// The window and the pop-ups that it owns. A reset holds from the next time that they open.
void SaveWindowPositions(Window window);
void ResetWindowPositions(Window window);
