// The mouse in a window: an item is pressed, followed while the button is down, and used when it is released inside.
#pragma once

#include "windows/window.h"

struct MouseKeys {
  bool doubleClick = false, shift = false;
};
void WindowClick(Window window, desk::Point at, MouseKeys keys);     // fields, rows, lists and the items below
bool PressWindowItem(Window window, desk::Point at, MouseKeys keys); // false: there is none
void TrackWindowItem(Window window, desk::Point at);
void ReleaseWindowItem(Window window, desk::Point at); // window 0: nothing is used
bool IsItemPressed();

bool CheckControlUse(Window window, int item); // the rules allow it; page tabs are not asked for
void OnButtonPressed(Window window, int item);
void OnControlChanged(Window window, int item, bool changed); // a check box or radio button has a new value
