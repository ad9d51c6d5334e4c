// The titles of windows.
#pragma once

#include "windows/window/window.h"

// The name of the class, for records with their state: "Invoice: Edit".
void SetWindowTitleFromState(Window window);
void SetWindowTitle(Window window, std::string_view title);
