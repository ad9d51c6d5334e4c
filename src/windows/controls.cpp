/*
 * Keeps the scroll bars of a window in step with its shown pages. CreateItemControls goes through
 * the window's definition and can be called again whenever another page is shown.
 */
#include "windows/controls.h"

#include "core/drawing.h"
#include "core/services.h"
#include "windows/layout.h"
#include "windows/pages.h"
#include "windows/windowrecord.h"

void CreateItemControls(Window window, bool reset) {
  const WindowDesc &definition = WindowDefinition(window);
  for (int item = 0; item < static_cast<int>(definition.controls.size()); item++) {
    const ControlItem &control = definition.controls[item];
    ControlState &state = ControlAt(window, item);
    state.marked = -1;
    // The old bar goes first, and its number becomes 0, so an item on a hidden page keeps no
    // number of a removed control.
    if (state.control) desktop->windows.remove(std::exchange(state.control, 0));
    if (control.kind != ControlKind::scrollBar || !IsPageShown(window, control.page)) continue;
    state.control = desktop->windows.addScrollBar(WindowAt(window).shown, BoxOf(ControlRect(window, item)));
    state.least = control.low;
    state.count = control.high;
    // Without `reset` the position survives the rebuilding.
    if (reset) state.first = state.least;
  }
}

void DrawPushButton(Window, const Rect &, std::string_view, ButtonLook) {}
void DrawTabButton(Window, const Rect &, std::string_view, ButtonLook, int) {}
void DrawPageTab(Window, const Rect &, std::string_view, ButtonLook, int) {}
void DrawSunkenFrame(const Rect &) {}
void EnableItem(Window, int, bool) {}
void SelectTab(Window, int, bool) {}
