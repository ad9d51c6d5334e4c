// The titles of windows.
#pragma once

#include "windows/window/window.h"

// Sets the title to the name of the class, and adds the state for records: "Invoice: Edit".
void SetWindowTitleFromState(Window window);
void SetWindowTitle(Window window, std::string_view title);
