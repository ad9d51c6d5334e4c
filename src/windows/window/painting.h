// A window is painted in two layers. The statics never change: frames, captions and headings, as in its definition. The
// contents are the values of its record. They are repainted when a value has changed (InvalidateWindowRecord).
#pragma once

#include "core/rect.h"
#include "definitions/windowdesc.h"
#include "windows/window/window.h"

void PaintWindow(Window window); // clears the window, then paints its statics and its contents
void PaintWindowStatics(Window window);
void PaintWindowContents(Window window);

void DrawControls(Window window, bool captions); // `captions`: also draws the captions, which never change
void DrawMnemonics(Window window, bool show);    // underlines the letters that choose a control

struct Arrows {
  bool previous = false, next = false; // true if the commands Previous and Next are possible
  int icon() const { return 400 + next + 2 * previous; }
};
Arrows ArrowState(Window window);

// The icons of the window. In the small edition's module window, the icons after the fifth open the registers of the
// current module and have their names.
std::vector<IconItem> ShownIcons(Window window);
