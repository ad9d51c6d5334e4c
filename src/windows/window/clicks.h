// The mouse in a window: an item is pressed, followed while the button is down, and used when it is released inside.
#pragma once

#include "windows/window/contents.h" // MouseKeys

void WindowClick(Window window, desk::Point at, MouseKeys keys); // fields, rows, lists and the items below
void TrackWindowItem(Window window, desk::Point at);
void ReleaseWindowItem(Window window, desk::Point at); // window 0: nothing is used
bool IsItemPressed();
