// Users can save how the windows of a class open for them: the position, sort order, page and tab.
#pragma once

#include "windows/window/window.h"

struct WindowPosition {
  Rect place; // area without title and border, in pixels inside the program's main window
  int startKey = 0, sortOrder = 0;
  int page = 1, tab = 1;
};
Rect FirstPlace(const WindowDesc &definition); // where the window opens if the user has not saved its position
// The position that the user has saved for the class, or `given` if there is none.
WindowPosition RestoreWindowPosition(int windowClass, const WindowPosition &given);

// While a report runs, a client can send no other request to its server. So the saved position of the report's window
// is read before the report starts, and TakeReportPosition returns it when the window opens.
void ReadReportPosition();
WindowPosition TakeReportPosition(const WindowPosition &given); // returns `given` if no position was read
// When a report is run again, its new window opens where the old one was. KeepReportPlace remembers this position.
void KeepReportPlace(Window window);
bool ForgetReportPlace(); // returns false if a new window has opened at this position

// Saves or resets the positions of the window and of the pop-ups that it owns. After a reset, they open at their
// default positions (FirstPlace) the next time.
void SaveWindowPositions(Window window);
void ResetWindowPositions(Window window);
