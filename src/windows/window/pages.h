// Pages: windows with many fields show page 0 at the top and one of the others below it, and further ones as far as
// there is room.
#pragma once

#include "windows/window/window.h"

int PageCount(Window window); // 0: the window is one page
bool IsPageShown(Window window, int page);
void ShowPage(Window window, int page, bool repaint); // lays them out
void SelectPage(Window window, int page); // for the user: with the focus on its first field. 0 is taken as 1
