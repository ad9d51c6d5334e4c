// What the menu items do.
#include "classes/frame.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/records/database.h"
#include "definitions/needs.h"
#include "values/Country.h"
#include "windows/frame/bars.h"
#include "windows/frame/commands.h"
#include "windows/frame/frame.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/records/records.h"
#include "windows/window/events.h"
#include "windows/window/positions.h"

namespace {

void OpenAboutWindow() {
  if (!FindWindowOfClass(AboutClass)) CreateWindowOfClass(AboutClass);
}

template <class Work> void ForOpenWindows(Work work) {
  for (Window window = 1; window <= LastWindow; window++)
    if (IsWindowOpen(window)) work(WindowOnDesktop(window));
}

void ArrangeWindows(int command) {
  const auto turnAll = [](desk::WindowState state) {
    ForOpenWindows([&](desk::WindowId window) { desktop->windows.setState(window, state); });
  };
  switch (command) {
  case WindowCommand::cascade: return desktop->windows.arrange(desk::Arrangement::cascade);
  case WindowCommand::rows: return desktop->windows.arrange(desk::Arrangement::rows);
  case WindowCommand::columns: return desktop->windows.arrange(desk::Arrangement::columns);
  case WindowCommand::arrangeIcons: return desktop->windows.arrange(desk::Arrangement::icons);
  case WindowCommand::closeAll: return void(QueryCloseAllWindows());
  case WindowCommand::minimiseAll: return turnAll(desk::WindowState::minimised);
  case WindowCommand::restoreAll: return turnAll(desk::WindowState::normal);
  case WindowCommand::savePosition: return SaveWindowPositions(shell.current);
  case WindowCommand::resetPosition: return ResetWindowPositions(shell.current);
  }
}

void SelectNthModule(int entry) {
  const auto &modules = TheLanguage().modules;
  if (entry >= 1 && entry <= static_cast<int>(modules.size())) SelectModule(modules[entry - 1].number);
}

} // namespace

void FrameCommand(int number) {
  if (number == HelpCommand::about) return OpenAboutWindow();
  if (number == chooseModuleCommand) return SelectModule(-1);
  if (number == CommandOf(Menu::registers, -1)) return OpenRegisterMenuEntry(-1);
  const int menu = number / 100 + 1, item = number % 100;
  switch (menu) {
  case Menu::file: FileCommand(shell.current, item); return InvalidateDesktop();
  case Menu::edit: return EditCommand(shell.current, item);
  case Menu::record: return RecordCommand(shell.current, item);
  case Menu::registers: return OpenRegisterMenuEntry(item);
  case Menu::modules: return SelectNthModule(item);
  case Menu::help: return ShowHelp(0);
  case Menu::ofClass: return TellMenuItem(shell.current, item);
  case Menu::window: return ArrangeWindows(number);
  }
}

void FileCommand(Window window, int item) {
  const auto open = [](int windowClass) {
    if (DatabaseIsOpen()) OpenWindowOfClass(windowClass);
  };
  switch (item) {
  case FileItem::open: return OpenAnotherDatabase();
  case FileItem::registers: return open(WindowNavClass);
  case FileItem::jobs: return open(JobNavClass);
  case FileItem::exchange: return open(WindowClassDefined(ExchangeNavClass) ? ExchangeNavClass : JobNavClass);
  case FileItem::print: return PrintCommand(window);
  case FileItem::reports: return open(ReportNavClass);
  case FileItem::documents: return open(DocumentNavClass);
  case FileItem::jobList: return void(OpenWindowOfClass(JobListClass));
  case FileItem::exit: return CloseFrame();
  }
}

void RecordCommand(Window window, int item) {
  if (!IsWindowOpen(window)) return;
  switch (item) {
  case RecordItem::next: return NextCommand(window);
  case RecordItem::previous: return PreviousCommand(window);
  case RecordItem::ok: return void(DefaultWindowAction(window));
  case RecordItem::revert: return RevertCommand(window);
  case RecordItem::add: return NewRecordCommand(window);
  case RecordItem::duplicate: return DuplicateCommand(window);
  case RecordItem::remove: return DeleteRecordCommand(window);
  case RecordItem::notes: return OpenAttachedWindow(window);
  }
}

// Only the Polish help has a page for each window (`topic`). In other languages this always opens the contents.
void ShowHelp(int topic) { desktop->dialogs.help(GetCountryCode() == Country::poland ? topic : 0); }
