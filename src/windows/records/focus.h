// Moves the focus for Tab, Enter and the arrow keys. Skips read-only fields and cells, and goes from the last one to
// the first.
#pragma once

#include "windows/window/window.h"

enum class FocusMove { first = 1, next = 2, previous = 3, rowUp = 5, rowDown = 6, enter = 7 };
void MoveFocus(Window window, FocusMove move);

// Whether Enter moves the focus to another field or row. If not, Enter works like the button OK.
bool HasPlaceAfterEnter(Window window);
