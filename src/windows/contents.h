// Reports and forms: windows whose contents are no fields. The room that knows them draws them and says so here.
#pragma once

#include "core/rect.h"
#include "windows/window.h"

struct WindowContents {
  WindowType type = wtNone;
  Rect (*area)(Window window) = nullptr; // that scrolls, by the pixel
  void (*resized)(Window window) = nullptr;
  void (*paintStatics)(Window window) = nullptr;
  void (*paint)(Window window) = nullptr;
  void (*paintStrip)(Window window, int top, int height) = nullptr; // of the area, which a scroll has uncovered
  void (*deselect)(Window window) = nullptr;
};

void AddWindowContents(const WindowContents &contents);
// Those of the window's type, without functions when it shows fields.
const WindowContents &ContentsOf(Window window);

template <class... Expected, class... Arguments>
void TellContents(void (*function)(Window, Expected...), Window window, Arguments... arguments) {
  if (function) function(window, arguments...);
}
