#include "windows/records/editor.h"

#include "core/date.h"
#include "core/drawing.h"
#include "core/services.h"
#include "windows/frame/shell.h"
#include "windows/records/matrix.h"
#include "windows/records/values.h"
#include "windows/window/layout.h"

#include <cstring>
#include <utility>

namespace {

// Only the current window has the keyboard. Another window gets it when the user makes that window current.
bool HasInput(Window window) { return window == shell.current; }

// The frame around the field, or the grid lines around the cell. They have another colour while the editor is open.
Rect FrameOf(Window window) {
  const WindowRecord &record = WindowAt(window);
  return record.edited.ref.isCell() ? GridAround(window, record.editorBox) : GrowRect(record.editorBox, 1);
}

void EraseEditorFrame(Window window) {
  const WindowRecord &record = WindowAt(window);
  // If the editor was wider than its field, it has covered other fields, too. They have to be painted again.
  if (record.editorBox.width() > record.edited.box.width()) return InvalidateWindow(window);
  const DrawOn port(window);
  PortFrameRect(FrameOf(window), 1, Pen::edge);
  if (record.edited.ref.isCell()) DrawMatrixRow(window, record.edited.ref.row);
}

void Open(Window window, const InputPlace &place, bool readOnly, std::string_view text) {
  CloseEditor(window); // `fieldFocused` in WindowRules may have opened an editor already
  WindowRecord &record = WindowAt(window);
  const DrawOn port(window);
  const bool masked = place.type == ftPassword;
  Rect box = WidenedForEditor(window, place.box, place.ref.isCell(), PortTextWidth(text));
  record.edited = place;
  record.editorBox = box;
  record.readOnly = readOnly;
  record.textBefore = text;
  box = InitRect(box.left + textMargin - 1, box.top + 1, box.right - textMargin + 1,
                 box.bottom - 1); // without the margins, so that the text does not move when the editor opens
  record.editor = desktop->windows.addEditor(record.shown, BoxOf(box), ScreenFont(), masked);
  if (place.right) desktop->windows.alignRight(record.editor);
  desktop->windows.setText(record.editor, text);
  if (HasInput(window)) desktop->windows.focus(record.editor);
  SetEditSelection(window, 0, -1);
  DrawEditorFrame(window);
}

// Called when the user goes to a date field. `value` is the old date: if he types only a day, the month and year stay
// as they are.
void TakeAsDefaultDate(const void *value) {
  tLongDate date;
  std::memcpy(static_cast<void *>(&date), value, sizeof date);
  if (!date.empty()) DefaultEntryDate = date;
}

} // namespace

void OpenFieldEditorControl(Window window, const InputPlace &place, bool readOnly) {
  const void *value = ValueAt(window, place.ref);
  if (!value) return;
  Today(); // updates the current date, which completes dates that are typed without a month or year
  if (place.type == ftDate) TakeAsDefaultDate(value);
  // For a password, ShownValue would return only stars.
  const FieldType type = place.type == ftPassword ? ftText : place.type;
  Open(window, place, readOnly, ShownValue(value, type, place.length));
}

void OpenTextEditor(Window window, const InputPlace &place, bool readOnly, std::string_view text) {
  Open(window, place, readOnly, text);
}

// The first click in a field selects its whole text. If the user has dragged the mouse over a part of the text, only
// that part is selected.
void EditorClicked(Window window) {
  static desk::ControlId last = 0;
  const WindowRecord &record = WindowAt(window);
  const bool isFirst = std::exchange(last, record.editor) != record.editor;
  const auto [from, to] = EditorSelection(window);
  if (isFirst && from == to && EditorText(window) == record.textBefore) SetEditSelection(window, 0, -1);
}

void DrawEditorFrame(Window window) {
  if (!HasEditor(window)) return;
  const DrawOn port(window);
  PortFillRect(WindowAt(window).editorBox, Pen::white);
  PortFrameRect(FrameOf(window), 1, Pen::highlight);
}

bool HasEditor(Window window) { return WindowAt(window).editor != 0; }

str255 EditorText(Window window) {
  return HasEditor(window) ? str255(desktop->windows.text(WindowAt(window).editor)) : str255();
}

void CloseEditor(Window window) {
  if (!HasEditor(window)) return;
  desktop->windows.remove(std::exchange(WindowAt(window).editor, 0));
  if (HasInput(window)) desktop->windows.focusWindow(WindowAt(window).shown);
  EraseEditorFrame(window);
  WindowAt(window).edited = {};
}

std::pair<int, int> EditorSelection(Window window) {
  return HasEditor(window) ? desktop->windows.selection(WindowAt(window).editor) : std::pair(0, 0);
}
void SetEditSelection(Window window, int from, int to) {
  if (HasEditor(window)) desktop->windows.select(WindowAt(window).editor, from, to);
}
void EditorReplaceSelection(Window window, std::string_view text) {
  if (HasEditor(window)) desktop->windows.replaceSelection(WindowAt(window).editor, text);
}
