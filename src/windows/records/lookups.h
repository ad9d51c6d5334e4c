// Names that follow a code: when a customer, item or person is entered in a window, it takes over what the register knows
// of him. Windows that take more than that have rules of their own.
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

void TakeOverNames(Window window, FieldRef changed);
