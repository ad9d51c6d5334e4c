// Reports and forms: windows whose contents are no fields, or not only. The room that knows them draws them and says so
// here.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

struct MouseKeys {
  bool doubleClick = false, shift = false;
};

struct WindowContents {
  WindowType type = wtNone;
  int windowClass = 0;                   // only this one of the type; 0: all
  Rect (*area)(Window window) = nullptr; // that scrolls, by the pixel
  void (*resized)(Window window) = nullptr;
  void (*paintStatics)(Window window) = nullptr;
  void (*paint)(Window window) = nullptr;
  void (*paintStrip)(Window window, int top, int height) = nullptr; // of the area, which a scroll has uncovered
  void (*deselect)(Window window) = nullptr;

  // The mouse, where no field or control is. True: the contents follow it until the button is released.
  bool (*press)(Window window, desk::Point at, MouseKeys keys) = nullptr;
  void (*track)(Window window, desk::Point at) = nullptr;
  void (*release)(Window window, desk::Point at) = nullptr;

  // Arrow keys, Backspace and the menu's Delete, while no field has the focus.
  void (*arrow)(Window window, desk::Key key, bool shift) = nullptr;
  void (*deleteSelected)(Window window) = nullptr;
  bool (*hasSelection)(Window window) = nullptr;
};

void AddWindowContents(const WindowContents &contents);
// Those of the window's class or type, without functions when it shows fields.
const WindowContents &ContentsOf(Window window);
bool HasSelectedContents(Window window);

template <class... Expected, class... Arguments>
void TellContents(void (*function)(Window, Expected...), Window window, Arguments... arguments) {
  if (function) function(window, arguments...);
}
