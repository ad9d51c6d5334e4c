// Some windows show more than fields, such as a report. The code that draws the report fills in a WindowContents with
// its functions, and passes it to AddWindowContents.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

struct MouseKeys {
  bool doubleClick = false, shift = false;
};

struct WindowContents {
  WindowType type = wtNone;
  int windowClass = 0;                   // 0: for all windows of this type
  Rect (*area)(Window window) = nullptr; // the part of the window that these functions draw and that scrolls
  void (*resized)(Window window) = nullptr;
  void (*paintStatics)(Window window) = nullptr;
  void (*paint)(Window window) = nullptr;
  // After a scroll, paints the strip of `area` that has become visible.
  void (*paintStrip)(Window window, int top, int height) = nullptr;
  void (*deselect)(Window window) = nullptr;

  // Mouse events outside of fields and controls. `track` and `release` are called only after `press` has returned true.
  bool (*press)(Window window, desk::Point at, MouseKeys keys) = nullptr;
  void (*track)(Window window, desk::Point at) = nullptr;
  void (*release)(Window window, desk::Point at) = nullptr;

  // Arrow keys, Backspace and the menu item Delete, while no field has the focus.
  void (*arrow)(Window window, desk::Key key, bool shift) = nullptr;
  void (*deleteSelected)(Window window) = nullptr;
  bool (*hasSelection)(Window window) = nullptr;
};

void AddWindowContents(const WindowContents &contents);
// The functions that draw what the window shows besides fields, such as a report. If it only shows fields, all pointers
// in the returned WindowContents are null.
const WindowContents &ContentsOf(Window window);
bool HasSelectedContents(Window window);

template <class... Expected, class... Arguments>
void TellContents(void (*function)(Window, Expected...), Window window, Arguments... arguments) {
  if (function) function(window, arguments...);
}
