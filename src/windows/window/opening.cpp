// Opens windows and reads their record; opens lists from the menu of registers.
#include "classes/frame.h"
#include "classes/ledger.h"
#include "classes/settings.h"
#include "core/services.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "messages/Ledger.h"
#include "registers/AttachedVc.h"
#include "windows/frame/access.h"
#include "windows/frame/commands.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/jobs/navigators.h"
#include "windows/lists/lists.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/contents.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"
#include "windows/window/titles.h"
#include "windows/window/windowrecord.h"

namespace {

// Does nothing if `owner` is itself owned by this window: then neither of the two could be closed.
void SetOwner(Window window, Window owner) {
  for (Window each = owner; each; each = WindowOwner(each))
    if (each == window) return;
  WindowAt(window).owner = owner;
}

void FillNewWindow(Window window, const WindowToOpen &how) {
  if (how.owner) SetOwner(window, how.owner);
  if (IsNavigator(window)) OpenNavigator(window);
  TellAfterOpen(window);
  LoadWindowRecord(window, how.record);
  RefreshRecordWindow(window);
  SetWindowTitleFromState(window);
  InvalidateWindowRecord(window);
  const WindowDesc &definition = WindowDefinition(window);
  if (definition.listAreas.empty() && !WindowHasListBox(window) && !definition.fields.empty()) FocusField(window, 1);
}

// If the user does not have the right to open this window, shows a message and returns false. It does not matter from
// where he opens it: a list, a field, a report or a menu.
bool HasRightToWindow(int windowClass) {
  const WindowDesc &definition = GetWindowDef(windowClass);
  if (definition.type == wtMaintSpec) return HasRight(MayUseWindowClass(windowClass));
  return (definition.type != wtRecord && definition.type != wtForm) || HasRight(MayOpenRecordsOf(definition.record));
}

} // namespace

bool MayOpenWindowClass(int windowClass) {
  if (windowClass != TransactionClass || !FindWindowOfClass(CompanyClass)) return HasRightToWindow(windowClass);
  ShowLangMessage(msg::CloseCompanySettings);
  return false;
}

Window OpenWindowOfClass(int windowClass, const WindowToOpen &how) {
  if (shell.modal) return 0; // the login window is open: no other window opens until the user has logged in
  if (!HasRightToWindow(windowClass)) return 0;
  Window window = how.another ? 0 : FindWindowOfClass(windowClass);
  if (window) {
    SetOwner(window, how.owner);
    BringWindowForward(window);
  } else {
    window = CreateWindowOfClass(windowClass);
    if (window) FillNewWindow(window, how);
  }
  return window;
}

void OpenAttachedWindow(Window window) {
  const auto source = static_cast<std::int16_t>(WindowRegister(window));
  const Recid id = ShowsRecord(window) ? StoredRecordId(window) : FirstSelectedId(window);
  if (source < 1 || id < 1) return desktop->machine.beep(); // a note belongs to a stored record
  const auto stored = Find<AttachedVc>(source, id);
  const Window note =
      OpenWindowOfClass(AttachedClass, {.record = stored ? stored.id : 0, .another = true, .owner = window});
  if (stored || !NewRecordInWindow(note)) return;
  SetField(note, &AttachedVc::SourceReg, source);
  SetField(note, &AttachedVc::SourceId, id);
  FocusField(note, 1);
}

std::vector<NamedEntry> RegisterMenu() {
  std::vector<NamedEntry> menu;
  for (const NamedEntry &entry : TheLanguage().registers)
    if (IsEntryOfModule(entry.module) && MayUseWindowClass(entry.number)) menu.push_back(entry);
  return menu;
}

void OpenRegisterMenuEntry(int entry) {
  if (!DatabaseIsOpen()) return;
  const auto menu = RegisterMenu();
  if (entry == -1 && IsSmallEdition())
    OpenWindowOfClass(ModuleClass);
  else if (entry >= 1 && entry <= static_cast<int>(menu.size()))
    OpenWindowOfClass(menu[entry - 1].number);
}
