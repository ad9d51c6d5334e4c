// Mouse clicks in a window. An item is drawn as pressed while the button is held down on it, and used when the button
// is released inside it.
#pragma once

#include "windows/window/contents.h" // MouseKeys

void WindowClick(Window window, desk::Point at, MouseKeys keys); // handles a press of the mouse button
void TrackWindowItem(Window window, desk::Point at);
void ReleaseWindowItem(Window window, desk::Point at); // window 0: the item is released but not used
bool IsItemPressed();
