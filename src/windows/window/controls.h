// Buttons, check boxes, radio buttons and tabs are drawn by the program; only scroll bars and editors are controls of
// the desktop.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

// Makes the scroll bars of the shown pages and removes the others; with `reset` they start at the top.
void CreateItemControls(Window window, bool reset);

struct ControlLook {
  bool pressed = false;
  bool caption = false; // also that of a check box or radio button, which stands on the ground of the window
};
void DrawControl(Window window, int item, ControlLook look = {}); // as its value and the window's state have it
void UnderlineMnemonic(Window window, int item);                  // the letter that chooses it
void DrawSunkenFrame(const Rect &box);                            // around rows, up to their scroll bar

bool IsCalculatedTick(const ControlItem &control);       // nobody ticks it
int ControlOfLetter(Window window, std::uint8_t letter); // the first one that can be used; -1 for none
void UseControl(Window window, int item);                // as if it had been clicked

void EnableItem(Window window, int item, bool enabled);
void SelectTab(Window window, int tab, bool refocus = true); // of the columns of the rows
