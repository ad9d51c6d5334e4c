// Windows with many fields have pages. Page 0 is always at the top. Below it comes the page that the user has chosen,
// and then the next ones if there is room.
#pragma once

#include "windows/window/window.h"

int PageCount(Window window); // 0: the window has no pages
bool IsPageShown(Window window, int page);
void ShowPage(Window window, int page, bool repaint); // shows the page, and below it the next ones if there is room
void SelectPage(Window window, int page);             // shows the page, with the focus on its first field
