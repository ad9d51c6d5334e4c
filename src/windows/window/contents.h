// Windows that show more than fields, such as reports and forms. The code that draws these contents gives its functions
// to AddWindowContents.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

struct MouseKeys {
  bool doubleClick = false, shift = false;
};

struct WindowContents {
  WindowType type = wtNone;
  int windowClass = 0;                   // 0: all classes of the type
  Rect (*area)(Window window) = nullptr; // the area that scrolls by pixels
  void (*resized)(Window window) = nullptr;
  void (*paintStatics)(Window window) = nullptr;
  void (*paint)(Window window) = nullptr;
  // Repaints the part of the area that scrolling has uncovered.
  void (*paintStrip)(Window window, int top, int height) = nullptr;
  void (*deselect)(Window window) = nullptr;

  // Mouse events where there is no field or control. `press` returns true if it wants the `track` and `release` events.
  bool (*press)(Window window, desk::Point at, MouseKeys keys) = nullptr;
  void (*track)(Window window, desk::Point at) = nullptr;
  void (*release)(Window window, desk::Point at) = nullptr;

  // Arrow keys, Backspace and the menu item Delete, while no field has the focus.
  void (*arrow)(Window window, desk::Key key, bool shift) = nullptr;
  void (*deleteSelected)(Window window) = nullptr;
  bool (*hasSelection)(Window window) = nullptr;
};

void AddWindowContents(const WindowContents &contents);
// The contents added for the window's class or type. All functions are null if the window only shows fields.
const WindowContents &ContentsOf(Window window);
bool HasSelectedContents(Window window);

template <class... Expected, class... Arguments>
void TellContents(void (*function)(Window, Expected...), Window window, Arguments... arguments) {
  if (function) function(window, arguments...);
}
