#include "windows/menus.h"

#include "core/needs.h"
#include "core/services.h"
#include "database/records/database.h"
#include "database/records/session.h"
#include "definitions/needs.h"
#include "output/needs.h"
#include "registers/RcVc.h"
#include "texts/Menus.h"
#include "texts/Program.h"
#include "values/Country.h"
#include "windows/addresses.h"
#include "windows/bars.h"
#include "windows/classes.h"
#include "windows/commands.h"
#include "windows/contents.h"
#include "windows/editor.h"
#include "windows/events.h"
#include "windows/fields.h"
#include "windows/frame.h"
#include "windows/keys.h"
#include "windows/matrix.h"
#include "windows/modules.h"
#include "windows/painting.h"
#include "windows/positions.h"
#include "windows/records.h"
#include "windows/shell.h"
#include "windows/typing.h"
#include "windows/windowrecord.h"

#include <array>
#include <map>

// ---- numbers of commands ------------------------------------------------------------------------------------------------

namespace {

namespace FileItem {
enum {
  open = 1,
  registers = 2,
  jobs = 4,
  exchange = 5,
  print = 7,
  reports = 8,
  documents = 9,
  jobList = 10,
  exit = 12,
};
}
namespace EditItem {
enum { undo = 1, cut = 3, copy = 4, paste = 5, remove = 6, selectAll = 7, selectRow = 8, pasteSpecial = 10 };
}
namespace RecordItem {
enum { next = 1, previous = 2, ok = 4, revert = 5, add = 6, duplicate = 7, remove = 8, notes = 9 };
}
namespace WindowCommand {
enum {
  cascade = 801,
  rows = 802, // it and the next one have no line in the menu
  columns = 803,
  arrangeIcons = 804,
  closeAll = 805,
  minimiseAll = 806,
  restoreAll = 807,
  savePosition = 808,
  resetPosition = 809
};
}
constexpr int about = 100, chooseModule = 500, helpContents = 601;

constexpr int CommandOf(int menu, int item) { return 100 * (menu - 1) + item; }
constexpr int classMenu = 8; // its commands begin at 701

// ---- the bar ----------------------------------------------------------------------------------------------------------------

struct MenuBar {
  std::array<desk::MenuId, Menu::modules + 1> menus{}; // of Menu; 0: this edition has none
  desk::MenuId window = 0;
  std::map<int, desk::MenuId> ofClass;
  int checkedModule = 0;
} bar;

std::string Title(int text) {
  const std::string title = GetLangText(text).str();
  return title.find('&') == title.npos ? "&" + title : title;
}

// A key that is no letter stands in the text, behind a tab.
desk::MenuLine LineOf(int command, std::string_view text, int letter) {
  if (text == "(-") return {};
  const std::size_t tab = text.find('\t');
  desk::MenuLine line{.command = command, .label = std::string(text.substr(0, tab))};
  if (letter != 0)
    line.shortcut = std::string("Ctrl+") + static_cast<char>(letter);
  else if (tab != text.npos)
    line.shortcut = text.substr(tab + 1);
  return line;
}

// Exports and imports have a window of their own in the small edition, which has no job list.
bool IsOffered(int menu, int item) {
  if (menu != Menu::file || (item != FileItem::exchange && item != FileItem::jobList)) return true;
  return IsSmallEdition() == (item == FileItem::exchange);
}

void AddMenu(const MenuEntry &menu) {
  std::vector<desk::MenuLine> lines;
  for (const MenuItemEntry &item : menu.items)
    if (IsOffered(menu.number, item.item))
      lines.push_back(LineOf(CommandOf(menu.number, item.item), item.text, item.shortcut));
  bar.menus[menu.number] = desktop->menus.add(menu.title);
  desktop->menus.fill(bar.menus[menu.number], lines);
}

void AddWindowMenu() {
  using namespace texts::Menus;
  const auto line = [](int command, int text) { return desk::MenuLine{command, GetLangText(text).str()}; };
  bar.window = desktop->menus.add(Title(texts::Menus::Window));
  desktop->menus.fill(bar.window, {line(WindowCommand::cascade, Cascade),
                                   line(WindowCommand::arrangeIcons, ArrangeIcons),
                                   {},
                                   line(WindowCommand::closeAll, CloseAll),
                                   line(WindowCommand::minimiseAll, MinimiseAll),
                                   line(WindowCommand::restoreAll, RestoreAll),
                                   line(WindowCommand::savePosition, SaveWindowPosition),
                                   line(WindowCommand::resetPosition, ResetWindowPosition)});
}

void AddHelpMenu() {
  const desk::MenuId help = desktop->menus.add(Title(texts::Menus::Help));
  const std::string program = GetLangText(texts::Menus::About).str() + GetLangText(texts::Program::Name).str();
  desktop->menus.fill(help,
                      {{helpContents, GetLangText(texts::Menus::Contents).str(), "F1"}, {about, program + "..."}});
}

} // namespace

void BuildFrameMenus() {
  bar = {};
  for (const int number : {Menu::file, Menu::edit, Menu::record})
    for (const MenuEntry &menu : TheLanguage().menus)
      if (menu.number == number) AddMenu(menu);
  bar.menus[Menu::registers] = desktop->menus.add(Title(texts::Menus::Registers));
  if (!IsSmallEdition()) bar.menus[Menu::modules] = desktop->menus.add(Title(texts::Menus::Modules));
  AddWindowMenu();
  AddHelpMenu();
}

void BuildRegisterMenu() {
  constexpr int withKeys = 9;
  std::vector<desk::MenuLine> lines;
  if (IsSmallEdition()) {
    lines.push_back(LineOf(CommandOf(Menu::registers, -1), GetLangText(texts::Menus::AllModules), '0'));
    lines.push_back({});
  }
  int entry = 0;
  for (const NamedEntry &each : RegisterMenu()) {
    entry++;
    lines.push_back(LineOf(CommandOf(Menu::registers, entry), each.name, entry <= withKeys ? '0' + entry : 0));
  }
  desktop->menus.fill(bar.menus[Menu::registers], lines);
}

void BuildModuleMenu() {
  if (IsSmallEdition()) return;
  std::vector<desk::MenuLine> lines;
  for (const NamedEntry &module : TheLanguage().modules)
    lines.push_back(LineOf(CommandOf(Menu::modules, static_cast<int>(lines.size()) + 1), module.name, 0));
  desktop->menus.fill(bar.menus[Menu::modules], lines);
  CheckCurrentModule(bar.checkedModule);
}

void CheckCurrentModule(int module) {
  bar.checkedModule = module;
  int command = CommandOf(Menu::modules, 1);
  for (const NamedEntry &each : TheLanguage().modules)
    desktop->menus.checkCommand(bar.menus[Menu::modules], command++, each.number == module);
}

void PopUpModuleMenu() {
  if (!IsSmallEdition() && !shell.modal) desktop->menus.popUp(bar.menus[Menu::modules]);
}

// ---- menus of the classes -----------------------------------------------------------------------------------------------

void MakeClassMenu(int windowClass) {
  const WindowDesc &definition = GetWindowDef(windowClass);
  if (definition.menu.empty()) return;
  std::vector<desk::MenuLine> lines;
  int item = 0;
  for (const WindowMenuItem &each : definition.menu)
    lines.push_back(LineOf(CommandOf(classMenu, ++item), each.text, each.shortcut));
  const desk::MenuId menu = desktop->menus.add(Title(texts::Menus::Operations), bar.window);
  desktop->menus.fill(menu, lines);
  desktop->menus.show(menu, false);
  bar.ofClass[windowClass] = menu;
}

void ForgetClassMenu(int windowClass) {
  if (const auto menu = bar.ofClass.extract(windowClass)) desktop->menus.remove(menu.mapped());
}

static void ShowClassMenu(Window window, bool show) {
  const auto menu = bar.ofClass.find(WindowClassOf(window));
  if (menu != bar.ofClass.end()) desktop->menus.show(menu->second, show);
}
void InsertClassMenu(Window window) { ShowClassMenu(window, true); }
void RemoveClassMenu(Window window) { ShowClassMenu(window, false); }

void EnableWindowMenuItem(Window window, int item, bool enabled) {
  const auto menu = bar.ofClass.find(WindowClassOf(window));
  if (menu != bar.ofClass.end()) desktop->menus.enableCommand(menu->second, CommandOf(classMenu, item), enabled);
}

// ---- what is possible ---------------------------------------------------------------------------------------------------

void EnableBarMenu(int menu, bool enabled) { desktop->menus.enable(bar.menus[menu], enabled); }
void EnableFrameMenus(bool enabled) {
  for (int menu = Menu::file; menu <= Menu::modules; menu++) EnableBarMenu(menu, enabled);
}
void RestMenus(bool rest) {
  shell.menusRest = rest;
  EnableFrameMenus(!rest);
  UpdateToolbarButtons();
  shell.commandsChanged = true;
}

void EnableMenuItem(int menu, int item, bool enabled) {
  desktop->menus.enableCommand(bar.menus[menu], CommandOf(menu, item), enabled);
}

namespace {

// What is being filled in has to be finished first.
bool WorksAlone(Window window) {
  constexpr int greysMenus = 1;
  return shell.modal || WindowDefinition(window).placement == greysMenus;
}

bool CanRun(Window window) {
  const WindowType type = WindowTypeOf(window);
  const int windowClass = WindowClassOf(window);
  return type == wtReport || type == wtReportSpec || windowClass == ReportNavClass || windowClass == JobListClass;
}

// Jobs and favourites are taken off their lists like a row.
bool ShowsFavouritesOrJobs(Window window) {
  constexpr int favourites = 2;
  if (WindowClassOf(window) == ReportNavClass) return Shown<RcVc>(window).Custf == favourites;
  return WindowClassOf(window) == JobListClass;
}

void EnableEditMenu(Window window) {
  const bool typing = HasEditor(window), editable = typing && MayEditFocusField(window, false);
  const auto &matrices = WindowDefinition(window).matrices;
  const bool inRows = typing && !matrices.empty() && WindowFocusField(window) >= matrices[0].firstCell;
  const bool marked = MarkedMatrixRow(window) >= 0 || ContentsOf(window).deleteSelected;
  for (const int item : {EditItem::undo, EditItem::cut, EditItem::paste, EditItem::pasteSpecial})
    EnableMenuItem(Menu::edit, item, editable);
  EnableMenuItem(Menu::edit, EditItem::copy, typing || CanCopyAddresses(window));
  EnableMenuItem(Menu::edit, EditItem::remove, editable || marked || ShowsFavouritesOrJobs(window));
  EnableMenuItem(Menu::edit, EditItem::selectAll, typing);
  EnableMenuItem(Menu::edit, EditItem::selectRow, inRows);
}

void EnableRecordMenu(Window window) {
  const auto [previous, next] = ArrowState(window);
  const PossibleCommands possible = WindowCommandState(window);
  const bool showsRecord = WindowTypeOf(window) == wtRecord || WindowTypeOf(window) == wtForm;
  const bool stored = showsRecord && WindowRecordState(window) != RecordState::newRecord;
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
  if (shell.menusRest) return;
  const bool alone = WorksAlone(window);
  for (const int menu : {Menu::file, Menu::record, Menu::registers, Menu::modules}) EnableBarMenu(menu, !alone);
  EnableBarMenu(Menu::edit, true);
  desktop->menus.enable(bar.window, !shell.modal);
  EnableMenuItem(Menu::file, FileItem::open, !IsClient());
  EnableMenuItem(Menu::file, FileItem::print, CanRun(window));
  EnableEditMenu(window);
  EnableRecordMenu(window);
  if (window) TellActivated(window);
}

// ---- commands -----------------------------------------------------------------------------------------------------------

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
  if (number == about) return OpenAboutWindow();
  if (number == chooseModule) return SelectModule(-1);
  if (number == CommandOf(Menu::registers, -1)) return OpenRegisterMenuEntry(-1);
  const int menu = number / 100 + 1, item = number % 100;
  switch (menu) {
  case Menu::file: FileCommand(shell.current, item); return InvalidateDesktop();
  case Menu::edit: return EditCommand(shell.current, item);
  case Menu::record: return RecordCommand(shell.current, item);
  case Menu::registers: return OpenRegisterMenuEntry(item);
  case Menu::modules: return SelectNthModule(item);
  case helpContents / 100 + 1: return ShowHelp(0);
  case classMenu: return TellMenuItem(shell.current, item);
  default: ArrangeWindows(number);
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
  if (text.empty() || ShowsPassword(window)) return;
  if (WindowRecordState(window) == RecordState::view) LockRecordForEdit(window);
  if (WindowRecordState(window) == RecordState::view || !MayEditFocusField(window, true)) return;
  desktop->dialogs.setClipboard(text);
  EditorReplaceSelection(window, {});
}

} // namespace

void EditCommand(Window window, int item) {
  switch (item) {
  case EditItem::undo:
    if (!HasEditor(window) || EditorText(window) == WindowAt(window).textBefore) return;
    SetEditSelection(window, 0, -1);
    return EditorReplaceSelection(window, WindowAt(window).textBefore);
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

void RecordCommand(Window window, int item) {
  if (!IsWindowOpen(window)) return;
  switch (item) {
  case RecordItem::next: return NextCommand(window);
  case RecordItem::previous: return PreviousCommand(window);
  case RecordItem::ok: return void(DefaultWindowAction(window));
  case RecordItem::revert: return RevertCommand(window);
  case RecordItem::add: return NewRecordCommand(window);
  case RecordItem::duplicate: return DuplicateCommand(window);
  case RecordItem::remove: return DeleteWindowRecord(window);
  case RecordItem::notes: return OpenAttachedWindow(window);
  }
}

// Only the Polish help has pages of its own for windows.
void ShowHelp(int topic) { desktop->dialogs.help(GetCountryCode() == Country::poland ? topic : 0); }
