// Mouse clicks in a window. While the mouse button is held down on an item, such as an icon, the item is drawn as
// pressed. If the mouse button is released inside the item, its command runs.
#pragma once

#include "windows/window/contents.h" // MouseKeys

void WindowClick(Window window, desk::Point at, MouseKeys keys); // handles a press of the mouse button
void TrackWindowItem(Window window, desk::Point at);
void ReleaseWindowItem(Window window, desk::Point at); // with window 0, the click is cancelled: no command runs
bool IsItemPressed();
