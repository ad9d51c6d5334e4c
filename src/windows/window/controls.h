// Draws buttons, check boxes, radio buttons and tabs. The desktop draws only scroll bars and text editors.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

// Creates the scroll bars of the visible pages and removes the others. `reset` scrolls all of them to the top.
void CreateItemControls(Window window, bool reset);

struct ControlLook {
  bool pressed = false;
  bool caption = false; // also draw the caption of a check box or radio button
};
void DrawControl(Window window, int item, ControlLook look = {}); // a check box is ticked if the record's field is set
void UnderlineMnemonic(Window window, int item);                  // underlines the letter that chooses the control
void DrawSunkenFrame(const Rect &box);                            // frame around rows or a list

bool IsCalculatedTick(const ControlItem &control); // the program sets this check box, not the user
// The enabled control that the user chooses with Ctrl+Shift and `letter`; -1 if there is none.
int ControlOfLetter(Window window, std::uint8_t letter);
void UseControl(Window window, int item); // the same as a click on the control

void EnableItem(Window window, int item, bool enabled);
void SelectTab(Window window, int tab, bool refocus = true); // tabs choose which columns of the rows are shown
