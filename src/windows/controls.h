// Buttons, check boxes, radio buttons and tabs are drawn by the program; only scroll bars and editors are controls of
// the desktop.
#pragma once

#include "core/rect.h"
#include "windows/window.h"

// Makes the scroll bars of the shown pages and removes the others; with `reset` they start at the top.
void CreateItemControls(Window window, bool reset);

struct ButtonLook {
  bool enabled = true, pressed = false;
};
void DrawPushButton(Window window, const Rect &box, std::string_view caption, ButtonLook look);
void DrawTabButton(Window window, const Rect &box, std::string_view caption, ButtonLook look, int tab);
void DrawPageTab(Window window, const Rect &box, std::string_view caption, ButtonLook look, int page);
void DrawSunkenFrame(const Rect &box); // around rows and their scroll bar

void EnableItem(Window window, int item, bool enabled);
void SelectTab(Window window, int tab, bool refocus = true); // of the columns of the rows
