// Enables the menu items that are possible in the current window, and disables the others.
#include "classes/frame.h"
#include "database/records/session.h"
#include "registers/RcVc.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/shell.h"
#include "windows/lists/addresses.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/window/contents.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"
#include "windows/window/painting.h"

namespace {

// Decides whether Print in the menu File is enabled. Reports and their specifications are known by
// window type, the two lists by window class.
bool CanRun(Window window) {
  const WindowType type = WindowTypeOf(window);
  const int windowClass = WindowClassOf(window);
  return type == wtReport || type == wtReportSpec || windowClass == ReportNavClass || windowClass == JobListClass;
}

// True for the job list and the list of favourites: the command Delete removes their selected line.
bool ShowsFavouritesOrJobs(Window window) {
  constexpr int favourites = 2;
  // The class is tested first, because only then may the window's record be read as RcVc.
  if (WindowClassOf(window) == ReportNavClass) return Shown<RcVc>(window).Custf == favourites;
  return WindowClassOf(window) == JobListClass;
}

void EnableEditMenu(Window window) {
  // `typing` guards the tests after it: without an editor there is no focus field, row or text to
  // ask about. This also covers window 0.
  const bool typing = HasEditor(window), editable = typing && MayEditFocusField(window, false);
  const bool inRows = typing && WindowCurrentRow(window) >= 0;
  const bool marked = MarkedMatrixRow(window) >= 0 || HasSelectedContents(window);
  const bool changed = typing && EditorText(window) != WindowAt(window).textBefore;
  EnableMenuItem(Menu::edit, EditItem::undo, editable && changed);
  for (const int item : {EditItem::cut, EditItem::paste, EditItem::pasteSpecial})
    EnableMenuItem(Menu::edit, item, editable);
  // Copy and selectAll need only an editor, not the right to change the field, so text in a
  // read-only field can still be copied.
  EnableMenuItem(Menu::edit, EditItem::copy, typing || CanCopyAddresses(window));
  // Delete can act on text, on a marked row or other selected contents, or on a line of the two
  // lists, so one of these is enough.
  EnableMenuItem(Menu::edit, EditItem::remove, editable || marked || ShowsFavouritesOrJobs(window));
  EnableMenuItem(Menu::edit, EditItem::selectAll, typing);
  EnableMenuItem(Menu::edit, EditItem::selectRow, inRows);
}

void EnableRecordMenu(Window window) {
  const auto [previous, next] = ArrowState(window);
  const PossibleCommands possible = WindowCommandState(window);
  // A new record is not in the database yet, so it can be neither deleted nor given notes.
  const bool stored = ShowsRecord(window) && WindowRecordState(window) != RecordState::newRecord;
  EnableMenuItem(Menu::record, RecordItem::next, next);
  EnableMenuItem(Menu::record, RecordItem::previous, previous);
  EnableMenuItem(Menu::record, RecordItem::ok, possible.ok);
  EnableMenuItem(Menu::record, RecordItem::revert, possible.revert);
  EnableMenuItem(Menu::record, RecordItem::add, possible.newRecord);
  EnableMenuItem(Menu::record, RecordItem::duplicate, possible.duplicate);
  EnableMenuItem(Menu::record, RecordItem::remove, stored);
  EnableMenuItem(Menu::record, RecordItem::notes, stored);
}

} // namespace

void RefreshMenus(Window window) {
  // RestMenus has greyed the menus, and this must last until it is called again with false.
  if (shell.menusRest) return;
  // Edit stays enabled even then, as the user still types in fields. The menu Window is disabled
  // only during the login.
  const bool alone = shell.modal || WorksAlone(WindowDefinition(window));
  for (const int menu : {Menu::file, Menu::record, Menu::registers, Menu::modules}) EnableBarMenu(menu, !alone);
  EnableBarMenu(Menu::edit, true);
  EnableBarMenu(Menu::window, !shell.modal);
  // Class 0 hides the menus "Operations" of all classes while the login is open.
  ShowClassMenu(shell.modal ? 0 : WindowClassOf(window));
  EnableMenuItem(Menu::file, FileItem::open, !IsClient());
  EnableMenuItem(Menu::file, FileItem::print, CanRun(window));
  EnableEditMenu(window);
  EnableRecordMenu(window);
  // Must come last: the window's own code changes the states set above, and a later call here
  // would overwrite its choice. Window 0, passed after the login, has no such code.
  if (window) TellActivated(window);
}
