/*
 * Carries out the commands that a user gives to a window. ToolCommand passes the command of an
 * icon on to the function that does it, and DefaultWindowAction chooses by window type what Enter,
 * OK or a double-click means. OpenWindowOfClass brings an open window of the class forward unless
 * the caller wants another one. Owners tie windows together: before a window closes, the windows
 * it owns are asked about unsaved changes, then the window itself. The functions that run a
 * specification take a copy of it after CommitFieldEdit, because its window closes before the job
 * starts.
 */
#include "windows/commands.h"

#include "core/services.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "messages.h"
#include "output/jobqueue.h"
#include "output/needs.h"
#include "output/reportwindow.h"
#include "registers/AttachedVc.h"
#include "windows/access.h"
#include "windows/classes.h"
#include "windows/contents.h"
#include "windows/editor.h"
#include "windows/events.h"
#include "windows/fields.h"
#include "windows/frame.h"
#include "windows/genericrules.h"
#include "windows/jobs.h"
#include "windows/lists.h"
#include "windows/matrix.h"
#include "windows/modules.h"
#include "windows/navigators.h"
#include "windows/needs.h"
#include "windows/records.h"
#include "windows/scrolling.h"
#include "windows/shell.h"
#include "windows/titles.h"
#include "windows/typing.h"
#include "windows/windowrecord.h"

namespace {

// A form counts as a record here, so it is asked about, copied and reverted like one. CodeForOwner
// tests for wtRecord itself, so a form gives its owner no code.
bool ShowsRecord(Window window) { return WindowTypeOf(window) == wtRecord || WindowTypeOf(window) == wtForm; }
bool HasSettings(Window window) { return WindowTypeOf(window) == wtBlock || WindowTypeOf(window) == wtBlockRows; }
// The answer matters twice: FillNewWindow calls OpenNavigator for these windows, and
// PlainDefaultAction runs their entry instead of looking at the class.
bool IsNavigator(Window window) {
  switch (WindowClassOf(window)) {
  case ReportNavClass:
  case JobNavClass:
  case ExchangeNavClass:
  case DocumentNavClass:
  case JobListClass:
  case WindowNavClass:
  case ModuleClass: return true;
  default: return false;
  }
}
// The small edition has no menu of modules in its place.
bool StaysOpen(Window window) { return IsSmallEdition() && WindowClassOf(window) == ModuleClass; }

// ---- opening --------------------------------------------------------------------------------------------------------

// A window that owns its own owner would never close.
void SetOwner(Window window, Window owner) {
  // Walks up from the new owner and changes nothing if it meets the window itself. If 5 owns 3,
  // SetOwner(5, 3) visits 3, then 5, and returns. An owner of 0 skips the loop and leaves the
  // window without an owner.
  for (Window each = owner; each; each = WindowOwner(each))
    if (each == window) return;
  WindowAt(window).owner = owner;
}

// Only for a window that has just been created. The record is loaded before the title is set,
// because the title depends on the state that loading leaves behind.
void FillNewWindow(Window window, const WindowToOpen &how) {
  if (how.owner) SetOwner(window, how.owner);
  if (IsNavigator(window)) OpenNavigator(window);
  TellAfterOpen(window);
  LoadWindowRecord(window, how.record);
  RefreshRecordWindow(window);
  SetWindowTitleFromState(window);
  InvalidateWindowRecord(window);
  const WindowDesc &definition = WindowDefinition(window);
  // The first field gets the focus only if the window has neither list areas nor a list box.
  if (definition.listAreas.empty() && !WindowHasListBox(window) && !definition.fields.empty()) FocusField(window, 1);
}

} // namespace

// Transactions cannot be opened while the company settings are open. The message is shown here, so
// callers just stop when the answer is false.
bool MayOpenWindowClass(int windowClass) {
  if (windowClass != TransactionClass || !FindWindowOfClass(CompanyClass)) return true;
  ShowLangMessage(msg::CloseCompanySettings);
  return false;
}

// Returns 0 if no window could be opened, so callers test the result before they use it.
Window OpenWindowOfClass(int windowClass, const WindowToOpen &how) {
  if (shell.modal) return 0; // nobody has logged in yet
  Window window = how.another ? 0 : FindWindowOfClass(windowClass);
  if (window) {
    // A reused window takes the new owner, even if that is none. It keeps the record that it
    // shows: how.record only counts for a new window.
    SetOwner(window, how.owner);
    BringWindowForward(window);
  } else {
    window = CreateWindowOfClass(windowClass);
    if (window) FillNewWindow(window, how);
  }
  return window;
}

// Opens the note that belongs to the window's record, or begins a new one. In a record window that
// is the record shown, in other windows the first one selected.
void OpenAttachedWindow(Window window) {
  const auto source = static_cast<std::int16_t>(WindowRegister(window));
  const Recid id = ShowsRecord(window) ? WindowRecordId(window) : FirstSelectedId(window);
  if (source < 1 || id < 1) return desktop->machine.beep(); // a note belongs to a stored record
  const auto stored = Find<AttachedVc>(source, id);
  const Window note =
      OpenWindowOfClass(AttachedClass, {.record = stored ? stored.id : 0, .another = true, .owner = window});
  // A stored note already has its link. A new one gets register and record number here, since Find
  // looks for it by this pair the next time.
  if (stored || !NewRecordInWindow(note)) return;
  SetField(note, &AttachedVc::SourceReg, source);
  SetField(note, &AttachedVc::SourceId, id);
  FocusField(note, 1);
}

// Lists the registers that the current module has and the user may open, in the order of the
// language's list. Positions in this result serve as entry numbers, so everything that shows or
// opens entries must use this same list.
std::vector<NamedEntry> RegisterMenu() {
  std::vector<NamedEntry> menu;
  for (const NamedEntry &entry : TheLanguage().registers)
    if (IsEntryOfModule(entry.module) && MayUseWindowClass(entry.number)) menu.push_back(entry);
  return menu;
}

// Entries count from 1, so entry 3 opens menu[2]. Numbers outside the menu do nothing, which
// matters because the menu can shrink with another module or other rights.
void OpenRegisterMenuEntry(int entry) {
  if (!DatabaseIsOpen()) return;
  const auto menu = RegisterMenu();
  // In the small edition -1 stands for the window of modules; elsewhere it falls through and opens
  // nothing.
  if (entry == -1 && IsSmallEdition())
    OpenWindowOfClass(ModuleClass);
  else if (entry >= 1 && entry <= static_cast<int>(menu.size()))
    OpenWindowOfClass(menu[entry - 1].number);
}

// ---- closing --------------------------------------------------------------------------------------------------------

bool AskSaveChanges(Window window) {
  // Returns whether the window may go. A new record is only asked about in record windows, a
  // change also in windows with settings; everything else passes without a question.
  const RecordState state = WindowRecordState(window);
  const bool isNew = ShowsRecord(window) && state == RecordState::newRecord;
  const bool isChanged = (ShowsRecord(window) || HasSettings(window)) && state == RecordState::edit;
  if (!isNew && !isChanged) return true;
  if (window != shell.current) BringWindowForward(window); // so that one sees what is asked about
  shell.commandsChanged = true;
  switch (M4AskYesNoCancel(GetLangText(isNew ? msg::StoreNewRecord : msg::StoreChanges))) {
  // The result of storing decides: if it is false, the window stays open with what was typed.
  case desk::Answer::yes: return StoreRecordOfWindow(window);
  case desk::Answer::no: return true;
  case desk::Answer::cancel: break;
  }
  return false;
}

namespace {

// Nothing closes before all that would close with it has been asked.
bool MayClose(Window window) {
  // Goes down through the owned windows first, so the innermost is asked first and one cancel
  // stops the whole chain. The recursion ends because SetOwner never lets owners form a circle.
  for (Window owned = 1; owned <= LastWindow; owned++)
    if (WindowOwner(owned) == window && WindowTypeOf(owned) != wtBar && !MayClose(owned)) return false;
  return AskSaveChanges(window);
}

// The code of a record that was opened to fill in a field of the owner.
str255 CodeForOwner(Window window) {
  // A record that is still new here was not stored, so the owner gets an empty text instead of a
  // code that does not exist.
  if (WindowTypeOf(window) != wtRecord || WindowRecordState(window) == RecordState::newRecord) return {};
  return GetRecordKeyText(WindowRegister(window), WindowOriginalRecord(window));
}

} // namespace

// True means that nothing stands in the way of going on, not that the window is gone: the module
// window of the small edition answers true and stays.
bool CloseWindowAsk(Window window) {
  if (!IsWindowOpen(window)) return false;
  if (StaysOpen(window)) return true;
  if (!MayClose(window)) return false;
  // The code is fetched after MayClose, because answering its question can turn a new record into
  // a stored one.
  ClosePickWindow(window, WindowOwner(window) ? CodeForOwner(window) : str255());
  return true;
}

// With `force` the questions are still asked, but a cancel no longer stops the loop. Without it a
// cancel ends the loop at once, and the windows closed before it stay closed.
bool CloseAllWindowsAsk(bool force) {
  for (Window window = 1; window <= LastWindow; window++) {
    if (!IsWindowOpen(window) || WindowTypeOf(window) == wtBar || StaysOpen(window)) continue;
    if (!MayClose(window) && !force) return false;
    CloseWindowSlot(window);
  }
  return true;
}

bool AskAllWindowsToClose() { return CloseAllWindowsAsk(false); }
// Asks nothing and spares nothing: unlike CloseAllWindowsAsk it also closes bars and the module
// window of the small edition.
void CloseAllWindows() {
  for (Window window = 1; window <= LastWindow; window++) CloseWindowSlot(window);
}

// ---- the record -----------------------------------------------------------------------------------------------------

namespace {

// A window for records of the list, which closes when a field takes its choice from it.
Window OpenDetailWindow(Window list, Recid record) {
  // Returns 0 if the list has no window for single records or if that window may not be opened
  // now.
  const int windowClass = WindowDefinition(list).detailClass;
  if (windowClass == 0 || !MayOpenWindowClass(windowClass)) return 0;
  Window owner = 0;
  if (WindowTypeOf(list) != wtList) {
    // The owner is read before the list closes, and the new window takes it over. That way the
    // choice still reaches the field that asked for it.
    owner = WindowOwner(list);
    CloseWindowSlot(list);
  }
  return OpenWindowOfClass(windowClass, {.record = record, .another = true, .owner = owner});
}

// Puts the focus where the window class wants typing to begin, but only if the new record could
// really be started.
void BeginNewRecord(Window window) {
  if (MayOpenWindowClass(WindowClassOf(window)) && NewRecordInWindow(window))
    FocusField(window, FirstFocusField(WindowClassOf(window)));
}

void BeginCopy(Window window) {
  if (!MayOpenWindowClass(WindowClassOf(window))) return;
  DuplicateRecordInWindow(window);
  // The state shows whether the copy was made; if not, the focus stays where it was.
  if (WindowRecordState(window) == RecordState::newRecord) FocusField(window, 1);
}

} // namespace

// In the list of reports, a new entry is a favourite and can only be made in the system module. A
// record window reuses itself, while a list opens a detail window with record 0 and starts the new
// record there.
void NewRecordCommand(Window window) {
  if (WindowClassOf(window) == ReportNavClass) {
    if (CurrentModule() == systemModule) OpenWindowOfClass(FavouriteClass, {.another = true});
  } else if (ShowsRecord(window)) {
    BeginNewRecord(window);
  } else if (const Window opened = OpenDetailWindow(window, 0)) {
    BeginNewRecord(opened);
  }
}

void DuplicateCommand(Window window) {
  if (ShowsRecord(window)) return BeginCopy(window);
  const Recid id = FirstSelectedId(window);
  if (id == NoRecord) return;
  // From a list the selected record is first opened in a window of its own, and the copy is made
  // in that window.
  if (const Window opened = OpenDetailWindow(window, id)) BeginCopy(opened);
}

void RevertCommand(Window window) {
  if (!ShowsRecord(window)) return;
  CommitFieldEdit(window);
  // A record without a number was never stored, so its window closes without a question.
  if (WindowRecordId(window) < 1) return CloseWindowSlot(window); // nothing to go back to
  RevertWindowRecord(window);
}

// Steps to the previous record in a record window; lists, pick windows and reports scroll up by a
// page instead.
void PreviousCommand(Window window) {
  if (ShowsRecord(window))
    PreviousRecordInWindow(window);
  else if (WindowTypeOf(window) == wtList || WindowTypeOf(window) == wtPick || WindowTypeOf(window) == wtReport)
    ScrollWindowView(window, desk::ScrollStep::pageUp);
}
void NextCommand(Window window) {
  if (ShowsRecord(window))
    NextRecordInWindow(window);
  else if (WindowTypeOf(window) == wtList || WindowTypeOf(window) == wtPick || WindowTypeOf(window) == wtReport)
    ScrollWindowView(window, desk::ScrollStep::pageDown);
}

// ---- rows -----------------------------------------------------------------------------------------------------------

namespace {

// Must succeed before any row or text is changed. The state is read again after the lock was
// tried, since a record that is still in view state could not be locked. New records and those
// already being edited pass at once.
bool BeginEditing(Window window) {
  if (WindowRecordState(window) == RecordState::view) LockRecordForEdit(window);
  return WindowRecordState(window) != RecordState::view;
}

void RowsHaveChanged(Window window, int row) {
  TellRowsChanged(window, row);
  InvalidateWindowRecord(window);
}

void StrikeOutRow(Window window, int row) {
  const MatrixArea &matrix = WindowDefinition(window).matrices[0];
  constexpr std::int16_t closed = 1;
  // The flag is only known by its offset within the row, so its 16 bits are copied in as bytes.
  // Nothing is written if there is no such place.
  if (auto *flag = ValueAt(window, {.offset = matrix.closedOffset, .row = row}))
    std::memcpy(flag, &closed, sizeof closed);
}

} // namespace

// Rows count from 0. A filled row goes only if AskMayDeleteRow agrees; otherwise the user may be
// offered to close it, which keeps the row and sets its flag.
void DeleteOrCloseRow(Window window, int row) {
  if (row < 0 || row >= MatrixRowCount(window) || !BeginEditing(window)) return;
  // An empty row keeps the record from being stored, so it can always go.
  if (!IsMatrixRowFilled(window, row) || AskMayDeleteRow(window, row)) {
    DeleteMatrixRow(window, row);
    RowsHaveChanged(window, row);
    SetCurrentMatrixRow(window, row, true);
  } else if (AskMayCloseRow(window, row)) {
    StrikeOutRow(window, row);
    RowsHaveChanged(window, row);
  }
}

void InsertRowCommand(Window window, int row) {
  // The limit and the question come before BeginEditing, so a refused insertion does not lock the
  // record.
  if (MatrixRowCount(window) >= MatrixMaxRows(window) || !AskMayInsertRow(window, row)) return;
  if (!BeginEditing(window)) return;
  InsertMatrixRow(window, row, 1);
  SetCurrentMatrixRow(window, row, true);
}

void SelectFocusRow(Window window) {
  const int row = WindowCurrentRow(window);
  if (!HasEditor(window) || row < 0) return;
  // What was typed must reach the row before the row is marked as a whole.
  CommitFieldEdit(window);
  MarkMatrixRow(window, row);
  SetCurrentMatrixRow(window, row);
}

// Tries the targets in a fixed order: a marked row, then the window's own contents if no editor is
// open, then the text selected in the editor.
void DeleteCommand(Window window) {
  switch (WindowClassOf(window)) {
  case JobListClass: RemoveQueuedJob(ListBoxSelection(window)); return FillNavigator(window);
  // This case goes on to the general steps below, while the job list returns after it has been
  // filled again.
  case ReportNavClass: RemoveFavourite(window); break;
  }
  if (const int row = MarkedMatrixRow(window); row >= 0) return DeleteOrCloseRow(window, row);
  if (!HasEditor(window)) return TellContents(ContentsOf(window).deleteSelected, window);
  if (BeginEditing(window) && MayEditFocusField(window, true)) EditorReplaceSelection(window, {});
}

// ---- running and printing -------------------------------------------------------------------------------------------

namespace {

// What the window describes, on another medium.
void RunOn(Window window, std::int16_t medium) {
  if (WindowClassOf(window) == ReportNavClass) {
    // The medium is written into the record that the window shows, because RunNavigatorEntry only
    // receives the window.
    Shown<RcVc>(window).Media = medium;
    return RunNavigatorEntry(window);
  }
  const WindowType type = WindowTypeOf(window);
  if (type != wtReport && type != wtReportSpec) return;
  CommitFieldEdit(window);
  // The medium changes in a copy, so the window goes on showing its own.
  RcVc spec = Shown<RcVc>(window);
  spec.Media = medium;
  StartReport(spec);
}

bool RunsReports(Window window) {
  const WindowType type = WindowTypeOf(window);
  return type == wtReport || type == wtReportSpec || WindowClassOf(window) == ReportNavClass;
}

} // namespace

void PrintCommand(Window window) {
  if (!IsWindowOpen(window)) return;
  if (!MayStartJob()) return;
  if (RunsReports(window)) return RunOn(window, Medium::printer);
  // Queued reports may finish later, so the list is filled again by a callback rather than here.
  if (WindowClassOf(window) == JobListClass) return StartQueuedReports([window] { FillNavigator(window); });
  // Has to be set before the window's rules are told, as they receive nothing but the window.
  currentRun.Media = Medium::printer;
  TellRunOrPrint(window);
}
void RunToScreenCommand(Window window) {
  // A report window is already on the screen, so there is nothing to run.
  if (WindowTypeOf(window) != wtReport) RunOn(window, Medium::window);
}
void RunToFileCommand(Window window) {
  if (WindowClassOf(window) != ReportNavClass) RunOn(window, Medium::textFile);
}

// Starts the report now or puts it into the queue, depending on its medium. MayStartJob is only
// asked for the first, since queueing starts nothing.
void RunSpecification(Window window) {
  CommitFieldEdit(window);
  const RcVc spec = Shown<RcVc>(window);
  if (spec.OKmode) return; // a queued job, only shown
  const bool wait = spec.Media == Medium::queue;
  if (!wait && !MayStartJob()) return;
  // If QueueReportJob refuses, the window stays open and keeps its entries.
  if (wait && AskBeforeQueueJob(window) && !QueueReportJob(spec, Medium::printer)) return;
  CloseWindowSlot(window);
  if (!wait) StartReport(spec);
}

void RunExportSpecification(Window window) {
  CommitFieldEdit(window);
  RcVc spec = Shown<RcVc>(window);
  if (!MayStartJob()) return;
  // Only a specification that passes the check closes its window. Otherwise the window stays, with
  // the focus on the field that errorPosition points to.
  if (CheckRunPeriod(spec)) {
    CloseWindowSlot(window);
    StartExport(spec);
  } else {
    FocusErrorPosition(window, errorPosition);
    InvalidateWindowRecord(window);
  }
}

void RunMaintenanceSpecification(Window window) {
  CommitFieldEdit(window);
  if (!MayStartJob()) return;
  const RcVc spec = Shown<RcVc>(window);
  CloseWindowSlot(window);
  StartMaintenance(spec);
}

// ---- Enter, OK and double-click ---------------------------------------------------------------------------------------

void OpenSelectedRecord(Window window) {
  const int windowClass = WindowDefinition(window).detailClass;
  const Recid id = FirstSelectedId(window);
  if (id == NoRecord) return SearchWindowByKey(window);
  if (windowClass == 0 || !MayOpenWindowClass(windowClass)) return;
  if (const Window opened = OpenWindowOfClass(windowClass, {.record = id, .another = true}))
    WindowAt(opened).keyName = WindowKeyName(window); // one steps through the records in the order of the list
}

namespace {

// Plain windows of classes not named here have no default action.
void PlainDefaultAction(Window window) {
  if (IsNavigator(window)) return RunNavigatorEntry(window);
  switch (WindowClassOf(window)) {
  case PrintChoiceClass: return CloseWindowSlot(window);
  case FavouriteClass: return AddFavourite(window);
  case LoginClass: return EndModal();
  }
}

} // namespace

// False means that AskBeforeDefaultAction refused. True only says that the action was tried:
// whether storing or running succeeded is not passed on.
bool DefaultWindowAction(Window window) {
  // The text in the field counts as entered before anything is checked, stored or run.
  CommitFieldEdit(window);
  if (!AskBeforeDefaultAction(window)) return false;
  switch (WindowTypeOf(window)) {
  case wtPlain:
  case wtBar: PlainDefaultAction(window); break;
  case wtList: OpenSelectedRecord(window); break;
  case wtPick:
    if (FirstSelectedId(window) != NoRecord)
      TellPickSelected(window);
    else
      SearchWindowByKey(window);
    break;
  case wtRecord:
  case wtForm: StoreWindowRecord(window); break;
  case wtReport: FindInReport(window); break;
  case wtReportSpec: RunSpecification(window); break;
  case wtExportSpec: RunExportSpecification(window); break;
  case wtMaintSpec: RunMaintenanceSpecification(window); break;
  case wtBlock:
  case wtBlockRows: StoreBlockWindow(window); break;
  case wtNone: break;
  }
  return true;
}

// ---- icons and buttons ------------------------------------------------------------------------------------------------

void ToolCommand(Window window, ToolCommands command, int value) {
  const auto open = [](int windowClass) {
    if (DatabaseIsOpen()) OpenWindowOfClass(windowClass);
  };
  switch (command) {
  case ToolCommands::previous: return PreviousCommand(window);
  case ToolCommands::next: return NextCommand(window);
  case ToolCommands::newRecord: return NewRecordCommand(window);
  case ToolCommands::duplicate: return DuplicateCommand(window);
  case ToolCommands::revert: return RevertCommand(window);
  case ToolCommands::deleteRecord: return DeleteWindowRecord(window);
  case ToolCommands::pasteSpecial: return PasteSpecial(window);
  case ToolCommands::defaultAction: return void(DefaultWindowAction(window));
  case ToolCommands::print: return PrintCommand(window);
  case ToolCommands::openRegister: return OpenRegisterMenuEntry(value);
  case ToolCommands::openDatabase: return OpenAnotherDatabase();
  case ToolCommands::exports: return open(JobNavClass);
  case ToolCommands::reports: return open(ReportNavClass);
  case ToolCommands::quit: return CloseFrame();
  case ToolCommands::registers: return open(WindowNavClass);
  case ToolCommands::jobList: return void(OpenWindowOfClass(JobListClass));
  case ToolCommands::documents: return open(DocumentNavClass);
  case ToolCommands::selectModule: return SelectModule(value);
  case ToolCommands::openWindow:
    // Both rights are needed, the one for windows and the one for settings, because the class may
    // be of either sort.
    if (MayUseWindowClass(value) && MayUseSettingsWindow(value)) open(value);
    return;
  case ToolCommands::runToScreen: return RunToScreenCommand(window);
  case ToolCommands::runToFile: return RunToFileCommand(window);
  case ToolCommands::attachedWindow: return OpenAttachedWindow(window);
  }
}
