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

// Reads the saved position of the report window. Call this before a report starts: while it runs, a client can send no
// other request to its server.
void ReadReportPosition();
// Called when a report window opens. Returns the position that was set for it beforehand, or else `given`.
WindowPosition TakeReportPosition(const WindowPosition &given);
// Call KeepReportPlace() before a report is run again: its new window then opens at the position of the old one,
// `window`. Call ForgetReportPlace() afterwards: it returns true if no new window has opened.
void KeepReportPlace(Window window);
bool ForgetReportPlace();

// Saves or resets the positions of the window and of the pop-ups that it owns. After a reset, they open at their
// default positions (FirstPlace) the next time.
void SaveWindowPositions(Window window);
void ResetWindowPositions(Window window);
