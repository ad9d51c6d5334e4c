// The commands of the Edit menu. Keys such as Ctrl+C call them, too.
#include "core/services.h"
#include "windows/frame/commands.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/shell.h"
#include "windows/lists/addresses.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"

namespace {

bool ShowsPassword(Window window) { return WindowAt(window).edited.type == ftPassword; }

std::string SelectedText(Window window) {
  const auto [from, to] = EditorSelection(window);
  return EditorText(window).str().substr(from, to - from);
}

void CopyCommand(Window window) {
  if (!HasEditor(window)) {
    if (CanCopyAddresses(window)) desktop->dialogs.setClipboard(SelectedAddresses(window));
  } else if (const std::string text = SelectedText(window); !text.empty() && !ShowsPassword(window)) {
    desktop->dialogs.setClipboard(text);
  }
}

void CutCommand(Window window) {
  const std::string text = SelectedText(window);
  if (text.empty() || ShowsPassword(window) || !BeginTyping(window)) return;
  desktop->dialogs.setClipboard(text);
  EditorReplaceSelection(window, {});
}

} // namespace

void EditCommand(Window window, int item) {
  shell.commandsChanged = true; // Undo may have become possible or impossible
  switch (item) {
  case EditItem::undo:
    if (!HasEditor(window) || EditorText(window) == WindowAt(window).textBefore) return;
    SetEditSelection(window, 0, -1);
    EditorReplaceSelection(window, WindowAt(window).textBefore);
    return SetEditSelection(window, 0, -1);
  case EditItem::cut: return CutCommand(window);
  case EditItem::copy: return CopyCommand(window);
  case EditItem::paste:
    if (HasEditor(window) && !ShowsPassword(window)) TypeIntoFocusField(window, desktop->dialogs.clipboard());
    return;
  case EditItem::remove: return DeleteCommand(window);
  case EditItem::selectAll: return SetEditSelection(window, 0, -1);
  case EditItem::selectRow: return SelectFocusRow(window);
  case EditItem::pasteSpecial: return PasteSpecial(window);
  }
}
