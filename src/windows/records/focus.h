// Where Tab, Enter and the arrow keys take the focus. Places that are only shown are passed over, and after the last
// one comes the first.
#pragma once

#include "windows/window/window.h"

enum class FocusMove { first = 1, next = 2, previous = 3, rowUp = 5, rowDown = 6, enter = 7 };
void MoveFocus(Window window, FocusMove move);

bool HasPlaceAfterEnter(Window window); // false: the focus is in the last field, and no rows follow
