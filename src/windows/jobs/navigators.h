// Navigators: the windows from which users start reports, documents, exports, imports and maintenances, and open
// registers. Their lists show only what belongs to the current module and what the user has the right to.
#pragma once

#include "windows/window/events.h"

bool IsNavigator(Window window);
void OpenNavigator(Window window); // for a window that has just been opened: sets the default choices, fills the list
void FillNavigator(Window window);
void ShowQueuedReports();              // updates the job list if it is open
void RunNavigatorEntry(Window window); // runs the selected entry
void AddFavourite(Window window);
void RemoveFavourite(Window window);

std::span<const WindowRules> NavigatorWindowRules();
