// A window is painted in two layers: what its definition draws, and what its record says. The second one is painted
// anew whenever something has changed (InvalidateWindowRecord).
#pragma once

#include "core/rect.h"
#include "definitions/windowdesc.h"
#include "windows/window/window.h"

void PaintWindow(Window window); // both, on a clean ground
void PaintWindowStatics(Window window);
void PaintWindowContents(Window window);

void DrawControls(Window window, bool captions); // without: only what can change
void DrawMnemonics(Window window, bool show);    // the letters that choose a control, underlined

struct Arrows {
  bool previous = false, next = false; // whether the window has such a record
  int icon() const { return 400 + next + 2 * previous; }
};
Arrows ArrowState(Window window);

// In the small edition's window of modules those after the fifth stand for the registers of the module, and take their names.
std::vector<IconItem> ShownIcons(Window window);
