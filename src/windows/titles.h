// Titles, and what changes when another window becomes current.
#pragma once

#include "windows/window.h"

// The name of the class, for records with their state: "Invoice: Edit".
void SetWindowTitleFromState(Window window);
void SetWindowTitle(Window window, std::string_view title);

void ActivateWindow(Window window);
void DeactivateWindow(Window window);
