#include "windows/frame/commands.h"

#include "classes/frame.h"
#include "core/services.h"
#include "database/records/database.h"
#include "messages/Editing.h"
#include "output/reportwindow.h"
#include "windows/frame/access.h"
#include "windows/frame/frame.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/jobs/navigators.h"
#include "windows/lists/lists.h"
#include "windows/records/fields.h"
#include "windows/records/genericrules.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"
#include "windows/window/scrolling.h"
#include "windows/window/windowrecord.h"

// ---- the record -----------------------------------------------------------------------------------------------------

namespace {

// Opens the record window that belongs to the list. If the list was opened to choose a code for a field (`ownerField`),
// the list is closed, and the new window fills in that field instead.
Window OpenDetailWindow(Window list, Recid record) {
  const int windowClass = WindowDefinition(list).detailClass;
  if (windowClass == 0 || !MayOpenWindowClass(windowClass)) return 0;
  Window owner = 0;
  int ownerField = 0;
  if (WindowTypeOf(list) != wtList) {
    owner = WindowOwner(list);
    ownerField = WindowAt(list).ownerField;
    CloseWindowSlot(list);
  }
  const Window opened = OpenWindowOfClass(windowClass, {.record = record, .another = true, .owner = owner});
  if (opened) WindowAt(opened).ownerField = ownerField;
  return opened;
}

void BeginNewRecord(Window window) {
  if (MayOpenWindowClass(WindowClassOf(window)) && NewRecordInWindow(window))
    FocusField(window, FirstFocusField(WindowClassOf(window)));
}

void BeginCopy(Window window) {
  if (MayOpenWindowClass(WindowClassOf(window)) && DuplicateRecordInWindow(window)) FocusField(window, 1);
}

} // namespace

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
  if (const Window opened = OpenDetailWindow(window, id)) BeginCopy(opened);
}

void RevertCommand(Window window) {
  if (!ShowsRecord(window)) return;
  const bool losesRecord = WindowRecordState(window) == RecordState::newRecord && !IsAsBegun(window);
  if (losesRecord && M4AskYesNoCancel(GetLangText(msg::ThrowNewAway), desk::Answer::no) != desk::Answer::yes) return;
  if (WindowRecordId(window) > 0) {
    // Drops the text that the user is typing: a mistake in it would prevent the revert.
    EditCommand(window, EditItem::undo);
    AmidTyping(window, [&] { RevertWindowRecord(window); });
  } else if (MayCloseOwnedWindows(window)) {
    CloseWindowSlot(window); // a new record was never stored, so there is nothing to go back to
  }
}

void DeleteRecordCommand(Window window) {
  if (!ShowsRecord(window) || WindowRecordState(window) != RecordState::view || WindowRecordId(window) < 1) return;
  if (M4AskYesNoCancel(GetLangText(msg::DeleteRecord), desk::Answer::no) == desk::Answer::yes)
    DeleteWindowRecord(window);
}

void PreviousCommand(Window window) {
  if (ShowsRecord(window))
    PreviousRecordInWindow(window);
  else if (IsList(window) || WindowTypeOf(window) == wtReport)
    ScrollWindowView(window, desk::ScrollStep::pageUp);
}
void NextCommand(Window window) {
  if (ShowsRecord(window))
    NextRecordInWindow(window);
  else if (IsList(window) || WindowTypeOf(window) == wtReport)
    ScrollWindowView(window, desk::ScrollStep::pageDown);
}

// ---- Enter, OK and double-click ---------------------------------------------------------------------------------------

void OpenSelectedRecord(Window window) {
  const int windowClass = WindowDefinition(window).detailClass;
  const Recid id = FirstSelectedId(window);
  if (id == NoRecord) return SearchWindowByKey(window);
  if (windowClass == 0 || !MayOpenWindowClass(windowClass)) return;
  if (const Window opened = OpenWindowOfClass(windowClass, {.record = id, .another = true}))
    WindowAt(opened).keyName = WindowKeyName(window); // so Next and Previous follow the order of the list
}

namespace {

void PlainDefaultAction(Window window) {
  if (IsNavigator(window)) return RunNavigatorEntry(window);
  switch (WindowClassOf(window)) {
  case PrintChoiceClass: return CloseWindowSlot(window);
  case FavouriteClass: return AddFavourite(window);
  case LoginClass: return EndModal();
  }
}

} // namespace

bool DefaultWindowAction(Window window) {
  if (!CommitFieldEdit(window)) return false;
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
  case ToolCommands::deleteRecord: return DeleteRecordCommand(window);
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
    if (MayUseWindowClass(value) && MayUseSettingsWindow(value)) open(value);
    return;
  case ToolCommands::runToScreen: return RunToScreenCommand(window);
  case ToolCommands::runToFile: return RunToFileCommand(window);
  case ToolCommands::attachedWindow: return OpenAttachedWindow(window);
  }
}
