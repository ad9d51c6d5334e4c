// What Print does in a window, and the items of its own menu: a table by class. Classes that do more than it can say have
// rules in their modules.
#pragma once

#include "windows/window.h"

constexpr int printItem = 0; // beside those of the menu, from 1

bool HasRecordCommand(int windowClass, int item);
void RunRecordCommand(Window window, int item);
