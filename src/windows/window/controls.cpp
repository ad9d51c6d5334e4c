#include "windows/window/controls.h"

#include "core/drawing.h"
#include "core/services.h"
#include "windows/records/fields.h"
#include "windows/records/genericrules.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"
#include "windows/window/windowrecord.h"

#include <cstring>

namespace {

constexpr int markWidth = 19;   // pixels from a check box or radio button to its caption
constexpr int chooseIcon = 130; // a button with the caption "v" shows this icon instead
constexpr int capitalHeight = 9;

bool IsMarked(ControlKind kind) { return kind == ControlKind::checkBox || kind == ControlKind::radioButton; }

// ---- how controls are drawn -----------------------------------------------------------------------------------------

// Fills the box with the colour `face`, and draws a thin line around it that leaves out the corner pixels.
void DrawPanel(const Rect &box, int face, int line = Pen::edge) {
  PortFillRect(InitRect(box.left + 1, box.top, box.right - 1, box.bottom), line);
  PortFillRect(InitRect(box.left, box.top + 1, box.right, box.bottom - 1), line);
  PortFillRect(GrowRect(box, -1), face);
}

void DrawButton(const Rect &box, bool enabled, bool pressed) {
  const int face = !enabled ? Pen::lightGrey : pressed ? Pen::paleGrey : Pen::white;
  DrawPanel(box, face, pressed ? Pen::grey : Pen::edge);
}

// Draws the tab of a page. The current tab is open at the bottom, so that it looks joined to its page.
void DrawPageTab(const Rect &box, bool current, bool pressed) {
  DrawPanel(box, current || pressed ? Pen::lightGrey : Pen::paleGrey);
  if (!current) return PortFillRect(InitRect(box.left, box.bottom - 1, box.right, box.bottom), Pen::edge);
  PortFillRect(InitRect(box.left + 1, box.top, box.right - 1, box.top + 2), Pen::highlight);
  PortFillRect(InitRect(box.left, box.bottom - 1, box.left + 1, box.bottom), Pen::edge);
  PortFillRect(InitRect(box.left + 1, box.bottom - 1, box.right - 1, box.bottom), Pen::lightGrey);
  PortFillRect(InitRect(box.right - 1, box.bottom - 1, box.right, box.bottom), Pen::edge);
}

void DrawTabButton(const Rect &box, bool current, bool pressed) {
  DrawPanel(box, current ? Pen::white : pressed ? Pen::lightGrey : Pen::paleGrey);
  if (current) PortFillRect(InitRect(box.right - 2, box.top + 1, box.right, box.bottom - 1), Pen::highlight);
}

// ---- values and captions -----------------------------------------------------------------------------------------------

bool IsCurrent(Window window, const ControlItem &control) {
  const WindowRecord &record = WindowAt(window);
  return (control.kind == ControlKind::pageTab && control.high == record.page) ||
         (control.kind == ControlKind::tabButton && control.value == record.tab);
}

// The current tab is drawn larger than the others, so that it covers a part of its neighbours.
Rect DrawnBox(Window window, int item) {
  const ControlItem &control = WindowDefinition(window).controls[item];
  Rect box = ControlRect(window, item);
  if (!IsCurrent(window, control)) return box;
  if (control.kind == ControlKind::tabButton) return InitRect(box.left, box.top, box.right + 4, box.bottom);
  return InitRect(box.left - 2, box.top - 2, box.right + 1, box.bottom);
}

int MarkIcon(Window window, const ControlItem &control, bool pressed) {
  std::int16_t value = 0;
  if (const void *field = ValueAt(window, {.offset = control.offset})) std::memcpy(&value, field, sizeof value);
  if (control.kind == ControlKind::checkBox) {
    constexpr int box = 331, pressedBox = 333, calculatedBox = 335; // icons without a tick; + 1: the same with a tick
    const bool isTicked = value != 0 && GenericShowsTick(window, {.offset = control.offset});
    return (IsCalculatedTick(control) ? calculatedBox : pressed ? pressedBox : box) + isTicked;
  }
  return 301 + (value == control.value) + 2 * pressed;
}

// The point at which the caption starts, on its base line.
desk::Point CaptionPoint(Window window, int item) {
  const ControlItem &control = WindowDefinition(window).controls[item];
  const Rect box = ControlRect(window, item);
  if (IsMarked(control.kind)) return {box.left + markWidth, box.top + 13};
  return {(box.left + box.right - PortTextWidth(control.caption)) / 2 + 1, (box.top + box.bottom + capitalHeight) / 2};
}

} // namespace

bool IsCalculatedTick(const ControlItem &control) { return control.kind == ControlKind::checkBox && control.low != 0; }

// ---- drawing -----------------------------------------------------------------------------------------------------------

void DrawControl(Window window, int item, ControlLook look) {
  const auto &controls = WindowDefinition(window).controls;
  if (item < 0 || item >= static_cast<int>(controls.size())) return;
  const ControlItem &control = controls[item];
  if (control.kind == ControlKind::scrollBar || !IsPageShown(window, control.page)) return;

  const DrawOn port(window);
  const bool enabled = ControlAt(window, item).enabled, current = IsCurrent(window, control);
  const Rect box = DrawnBox(window, item);
  switch (control.kind) {
  case ControlKind::button: DrawButton(box, enabled, look.pressed); break;
  case ControlKind::pageTab: DrawPageTab(box, current, look.pressed); break;
  case ControlKind::tabButton: DrawTabButton(box, current, look.pressed); break;
  default: // clears the background first: the icon's edges are half transparent and would get darker each time
    PortFillRect(InitRect(box.left, box.top, box.left + markWidth - 3, box.top + 16), Pen::lightGrey);
    PortDrawIcon(MarkIcon(window, control, look.pressed), box.left + 16, box.top + 16);
    if (!look.caption) return;
  }
  PortSetTextStyle({.transparent = true, .faint = !enabled});
  if (control.caption == "v")
    PortDrawIcon(chooseIcon, box.right - 10, (box.top + box.bottom) / 2);
  else if (const desk::Point at = CaptionPoint(window, item); true)
    PortDrawText(at.x, at.y, control.caption);
  PortSetTextStyle({});
}

void UnderlineMnemonic(Window window, int item) {
  const ControlItem &control = WindowDefinition(window).controls[item];
  // Several controls can have the same letter, but the key chooses only one of them. Only that one is underlined.
  if (control.mnemonicPosition < 1 || ControlOfLetter(window, control.mnemonic) != item) return;
  const desk::Point at = CaptionPoint(window, item);
  const std::string_view caption = control.caption, before = caption.substr(0, control.mnemonicPosition - 1);
  const int left = at.x - 1 + PortTextWidth(before);
  const int width = PortTextWidth(caption.substr(before.size(), 1));
  PortFillRect(InitRect(left, at.y + 1, left + width, at.y + 2), Pen::black);
}

void DrawSunkenFrame(const Rect &box) {
  PortFrameRect(InitRect(box.left - 1, box.top - 1, box.right, box.bottom + 1), 1, Pen::edge);
}

// ---- the state of controls ------------------------------------------------------------------------------------------

void CreateItemControls(Window window, bool reset) {
  const WindowDesc &definition = WindowDefinition(window);
  for (int item = 0; item < static_cast<int>(definition.controls.size()); item++) {
    const ControlItem &control = definition.controls[item];
    ControlState &state = ControlAt(window, item);
    if (reset || !IsPageShown(window, control.page)) state.marked = -1;
    if (control.kind != ControlKind::scrollBar) continue;
    if (!IsPageShown(window, control.page)) {
      if (state.control) desktop->windows.remove(std::exchange(state.control, 0));
      continue;
    }
    const desk::Box box = BoxOf(ControlRect(window, item));
    if (state.control) {
      desktop->windows.move(state.control, box);
    } else { // `low` and `high` are only a first range: UpdateScrollBars sets the real one later
      state.control = desktop->windows.addScrollBar(WindowAt(window).shown, box);
      state.least = control.low;
      state.count = control.high;
    }
    if (reset) state.first = state.least;
  }
}

void EnableItem(Window window, int item, bool enabled) {
  if (std::exchange(ControlAt(window, item).enabled, enabled) != enabled) DrawControl(window, item);
}

void SelectTab(Window window, int tab, bool refocus) {
  if (!IsWindowOpen(window) || WindowAt(window).tab == tab) return;
  const int focus = WindowFocusField(window);
  if (!CommitFieldEdit(window)) return;
  WindowAt(window).tab = tab;
  InvalidateWindow(window);
  if (refocus && focus > 0) FocusField(window, focus);
}
