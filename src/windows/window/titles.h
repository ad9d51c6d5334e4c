// The titles of windows.
#pragma once

#include "windows/window/window.h"

// Sets the title to the name of the window's class. For records, adds what the user does with them: "Invoice: Edit".
void SetWindowTitleFromState(Window window);
void SetWindowTitle(Window window, std::string_view title);
