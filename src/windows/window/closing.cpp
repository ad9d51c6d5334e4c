// Closes windows. If a record was changed in them, first asks the user whether to store it.
#include "classes/frame.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/network/client.h"
#include "database/records/needs.h"
#include "database/records/session.h"
#include "messages/Editing.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/lists/choices.h"
#include "windows/needs.h"
#include "windows/records/editor.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"
#include "windows/window/kinds.h"
#include "windows/window/windowrecord.h"

namespace {

// The bytes of the record without its empty rows. They are compared to see whether the user has changed the record, and
// adding an empty row is no change.
std::string ImageOfFilledRows(Window window) {
  std::string image = WindowAt(window).record.image();
  const MatrixArea *matrix = MatrixOf(window);
  const int count = MatrixRowCount(window), size = matrix ? matrix->rowSize : 0;
  const std::size_t rows = image.size() - count * size;
  for (int row = count - 1; row >= 0; row--)
    if (!IsMatrixRowFilled(window, row)) image.erase(rows + row * size, size);
  return image;
}

} // namespace

bool IsAsBegun(Window window) {
  const WindowRecord &shown = WindowAt(window);
  if (HasEditor(window) && EditorText(window) != shown.textBefore) return false;
  const std::string before = shown.state == RecordState::newRecord ? shown.asBegun : shown.loaded.image();
  return shown.record.image() == before || ImageOfFilledRows(window) == before;
}

// True if the window can close without a question. For a copy of a record the user is always asked, even if he has
// typed nothing into it.
static bool IsUntouched(Window window) {
  const WindowRecord &shown = WindowAt(window);
  return !(shown.state == RecordState::newRecord && shown.isCopy) && IsAsBegun(window);
}

bool AskSaveChanges(Window window) {
  const RecordState state = WindowRecordState(window);
  const bool isNew = ShowsRecord(window) && state == RecordState::newRecord;
  const bool isChanged = (ShowsRecord(window) || HasSettings(window)) && state == RecordState::edit;
  if ((!isNew && !isChanged) || IsUntouched(window)) return true;
  if (IsClient() && !IsConnected()) return true;           // without its server, a client cannot store the record
  if (window != shell.current) BringWindowForward(window); // so that the user sees which record the question is about
  shell.commandsChanged = true;
  switch (M4AskYesNoCancel(GetLangText(isNew ? msg::StoreNewRecord : msg::StoreChanges))) {
  case desk::Answer::yes: return StoreRecordOfWindow(window);
  case desk::Answer::no: return true;
  case desk::Answer::cancel: break;
  }
  return false;
}

namespace {

// The small edition has no menu of modules, so it always keeps the module window open.
bool StaysOpen(Window window) { return IsSmallEdition() && WindowClassOf(window) == ModuleClass; }

// Asks the user about the changes in this window. First asks about the windows that it owns, as they close with it.
bool MayClose(Window window) { return MayCloseOwnedWindows(window) && AskSaveChanges(window); }

// Returns the code of the record that the user has created in this window for a field of another window. Returns
// nothing for notes (AttachedClass), which fill in no field.
str255 CodeForOwner(Window window) {
  if (WindowTypeOf(window) != wtRecord || WindowClassOf(window) == AttachedClass || StoredRecordId(window) < 1)
    return {};
  const void *record = WindowOriginalRecord(window);
  const auto field = InputPlaceAt(WindowOwner(window), WindowAt(window).ownerField);
  const int list = field ? field->pick : 0;
  return GetWindowDef(list).record == WindowRegister(window) ? CodeInList(list, record)
                                                             : GetRecordKeyText(WindowRegister(window), record);
}

} // namespace

bool MayCloseOwnedWindows(Window window) {
  for (Window owned = 1; owned <= LastWindow; owned++)
    if (WindowOwner(owned) == window && WindowTypeOf(owned) != wtBar && !MayClose(owned)) return false;
  return true;
}

bool CloseWindowAsk(Window window) {
  if (!IsWindowOpen(window)) return false;
  if (StaysOpen(window)) return true;
  if (!MayClose(window)) return false;
  ClosePickWindow(window, WindowOwner(window) ? CodeForOwner(window) : str255());
  return true;
}

bool CloseAllWindowsAsk(bool force) {
  for (Window window = 1; window <= LastWindow; window++) {
    if (!IsWindowOpen(window) || WindowTypeOf(window) == wtBar || StaysOpen(window)) continue;
    if (!MayClose(window) && !force) return false;
    CloseWindowSlot(window);
  }
  return true;
}

bool AskAllWindowsToClose() { return CloseAllWindowsAsk(false); }
void CloseAllWindows() {
  for (Window window = 1; window <= LastWindow; window++) CloseWindowSlot(window);
}
