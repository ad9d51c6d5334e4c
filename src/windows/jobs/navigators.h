// The windows from which users start reports, documents, exports, imports and maintenances and open registers. Their
// lists hold what belongs to the current module and the user may use.
#pragma once

#include "windows/window/events.h"

bool IsNavigator(Window window);
void OpenNavigator(Window window); // a new one: its first choices, and its list
void FillNavigator(Window window);
void ShowQueuedReports();              // in the job list, when that is open
void RunNavigatorEntry(Window window); // the selected one
void AddFavourite(Window window);
void RemoveFavourite(Window window);

std::span<const WindowRules> NavigatorWindowRules();
