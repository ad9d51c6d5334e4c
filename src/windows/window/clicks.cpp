#include "windows/window/clicks.h"

#include "core/drawing.h"
#include "core/services.h"
#include "output/needs.h"
#include "windows/frame/commands.h"
#include "windows/lists/lists.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/window/controls.h"
#include "windows/window/events.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"
#include "windows/window/painting.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

bool Contains(const Rect &box, desk::Point at) { return BoxOf(box).contains(at); }

// The item on which the mouse button is held down.
struct PressedItem {
  enum Kind { none, control, icon, heading, contents } kind = none;
  Window window = 0;
  int item = 0; // which control, icon or column: its index in the definition of the window
  Rect box;
  bool inside = false;
  // Tells whether the window is still open. Its number `window` does not, as a new window can get the same number.
  desk::WindowId shown = window ? WindowAt(window).shown : 0;

  bool isThere() const { return kind != none && shown != 0 && WindowAt(window).shown == shown; }
};
PressedItem pressed;

void Draw(const PressedItem &item, bool down) {
  const DrawOn port(item.window);
  switch (item.kind) {
  case PressedItem::control: DrawControl(item.window, item.item, {.pressed = down}); break;
  case PressedItem::icon: {
    const IconItem &icon = WindowDefinition(item.window).icons[item.item];
    const desk::Point centre = IconCentre(item.window, icon);
    PortFillRect(item.box, Pen::lightGrey);
    PortDrawIcon(down ? icon.pressedIcon : icon.icon, centre.x, centre.y);
    break;
  }
  case PressedItem::heading: PortInvertRect(item.box); break;
  case PressedItem::none:
  case PressedItem::contents: break;
  }
}

// ---- finding ----------------------------------------------------------------------------------------------------------

bool CanBePressed(Window window, int item) {
  const ControlItem &control = WindowDefinition(window).controls[item];
  switch (control.kind) {
  case ControlKind::button:
  case ControlKind::checkBox:
  case ControlKind::radioButton: return ControlAt(window, item).enabled;
  case ControlKind::pageTab:
  case ControlKind::tabButton: return true;
  default: return false;
  }
}

// The area in which a click belongs to this control. For check boxes and radio buttons it ends with the caption,
// because their boxes can overlap.
Rect BoxToHit(Window window, int item) {
  constexpr int mark = 19;
  const ControlItem &control = WindowDefinition(window).controls[item];
  Rect box = ControlRect(window, item);
  if (control.kind != ControlKind::checkBox && control.kind != ControlKind::radioButton) return box;
  const DrawOn port(window);
  box.right = std::min<std::int16_t>(box.right, box.left + mark + PortTextWidth(control.caption));
  return box;
}

PressedItem ItemAt(Window window, desk::Point at) {
  const WindowDesc &definition = WindowDefinition(window);
  for (int i = 0; i < static_cast<int>(definition.controls.size()); i++)
    if (const Rect box = BoxToHit(window, i);
        IsPageShown(window, definition.controls[i].page) && Contains(box, at) && CanBePressed(window, i))
      return {PressedItem::control, window, i, box, true};
  for (int i = 0, shown = static_cast<int>(ShownIcons(window).size()); i < shown; i++) {
    const desk::Point centre = IconCentre(window, definition.icons[i]);
    const Rect box = InitRect(centre.x - 16, centre.y - 16, centre.x + 16, centre.y + 16);
    if (Contains(box, at)) return {PressedItem::icon, window, i, box, true};
  }
  for (int i = 0; i < static_cast<int>(definition.listColumns.size()); i++)
    if (const Rect box = HeadingRect(window, i); !definition.listColumns[i].key.empty() && Contains(box, at))
      return {PressedItem::heading, window, i, box, true};
  return {};
}

// ---- using --------------------------------------------------------------------------------------------------------------

void Use(const PressedItem &item) {
  switch (item.kind) {
  case PressedItem::control: return UseControl(item.window, item.item);
  case PressedItem::icon: {
    const IconItem &icon = WindowDefinition(item.window).icons[item.item];
    InvalidateWindow(item.window); // repaints the icon, which was drawn as pressed
    return ToolCommand(item.window, static_cast<ToolCommands>(icon.command), icon.argument);
  }
  case PressedItem::heading: return ToggleListSort(item.window, item.item);
  case PressedItem::none:
  case PressedItem::contents: return;
  }
}

} // namespace

// ---- pressing ---------------------------------------------------------------------------------------------------------

bool IsItemPressed() { return pressed.kind != PressedItem::none; }

// Handles a press of the mouse button. False: there is no button, icon or heading at this point.
static bool PressWindowItem(Window window, desk::Point at, MouseKeys keys) {
  if (IsItemPressed()) ReleaseWindowItem(0, at);
  pressed = ItemAt(window, at);
  if (IsItemPressed()) {
    Draw(pressed, true);
  } else if (const WindowContents &contents = ContentsOf(window); contents.press && contents.press(window, at, keys)) {
    pressed = {.kind = PressedItem::contents, .window = window};
  }
  return IsItemPressed();
}

void TrackWindowItem(Window window, desk::Point at) {
  if (!pressed.isThere()) return;
  if (pressed.kind == PressedItem::contents && window == pressed.window)
    return TellContents(ContentsOf(window).track, window, at);
  const bool inside = window == pressed.window && Contains(pressed.box, at);
  if (std::exchange(pressed.inside, inside) != inside) Draw(pressed, inside);
}

void ReleaseWindowItem(Window window, desk::Point at) {
  const PressedItem item = std::exchange(pressed, {});
  if (!item.isThere()) return;
  if (item.kind == PressedItem::contents) return TellContents(ContentsOf(item.window).release, item.window, at);
  if (item.inside) Draw(item, false);
  if (window == item.window && Contains(item.box, at)) Use(item);
}

// ---- fields, rows and lists -------------------------------------------------------------------------------------------

namespace {

int FieldAtPoint(Window window, desk::Point at) {
  const auto &fields = WindowDefinition(window).fields;
  for (int i = 0; i < static_cast<int>(fields.size()); i++)
    if (IsPageShown(window, fields[i].page) && Contains(FieldBox(window, fields[i]), at)) return i + 1;
  return 0;
}

void ClickField(Window window, int number) {
  if (FocusField(window, number)) EditorClicked(window);
}

void ClickRow(Window window, int visible, desk::Point at) {
  const MatrixArea &matrix = WindowDefinition(window).matrices[0];
  const int row = ControlAt(window, matrix.scrollBar).first + visible;
  const auto columns = MatrixColumns(window, MatrixRowKind(window, row));
  for (int i = static_cast<int>(columns.size()) - 1; i >= 0; i--)
    if (const ColumnSpan span = MatrixColumnSpan(window, columns, i); at.x >= span.left - 3)
      return ClickField(window, matrix.firstCell + row * matrix.cellsPerRow + i);
  if (CommitFieldEdit(window)) ClickMatrixRow(window, visible); // the user has clicked the row's number, not a cell
}

} // namespace

void WindowClick(Window window, desk::Point at, MouseKeys keys) {
  const WindowType type = WindowTypeOf(window);
  const bool inList = ListScrollBar(window) >= 0 && Contains(ListRect(window), at);
  if (keys.doubleClick && inList) return type == wtPick ? TellPickSelected(window) : OpenSelectedRecord(window);
  if (PressWindowItem(window, at, keys)) return;
  if (const int field = FieldAtPoint(window, at)) return ClickField(window, field);
  const auto &matrices = WindowDefinition(window).matrices;
  if (!matrices.empty() && IsPageShown(window, matrices[0].page) && Contains(MatrixRect(window), at)) {
    const int visible = (at.y - MatrixRect(window).top) / matrixRowHeight;
    if (visible < VisibleMatrixRows(window)) ClickRow(window, visible, at);
  }
  if (inList) {
    LeaveSearchLine(window);
    ClickListRow(window, at.y, keys.shift);
  }
}
