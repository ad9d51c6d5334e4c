/*
 * All these functions are empty, so calling them changes nothing yet.
 */
#include "windows/navigators.h"

void OpenNavigator(Window) {}
void FillNavigator(Window) {}
void RunNavigatorEntry(Window) {}
void AddFavourite(Window) {}
void RemoveFavourite(Window) {}
