/*
 * Builds the menu bar, partly from the language file and partly from fixed lines, and later fills,
 * ticks, shows and greys its menus. The ids that the desktop gives out are kept in `bar`, and the
 * command numbers from CommandOf tie a line to the later calls that enable or tick it.
 * BuildFrameMenus has to run first: it resets `bar` and adds the menus of registers and modules
 * still empty, for BuildRegisterMenu and BuildModuleMenu to fill. Menus of window classes come and
 * go separately.
 */
#include "windows/frame/menus.h"

#include "core/needs.h"
#include "core/services.h"
#include "output/needs.h"
#include "texts/Menus.h"
#include "texts/Program.h"
#include "windows/frame/bars.h"
#include "windows/frame/commands.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/shell.h"

#include <array>
#include <cctype>
#include <map>

namespace {

// ---- the bar ----------------------------------------------------------------------------------------------------------------

struct MenuBar {
  // The places of `help` and `ofClass` stay 0 in every edition: the id of Help is not kept, and
  // the menus of the classes are in the map below.
  std::array<desk::MenuId, Menu::window + 1> menus{}; // index: Menu::Number; 0: this edition has no such menu
  // Key: window class. A class has an entry only between MakeClassMenu and ForgetClassMenu.
  std::map<int, desk::MenuId> ofClass;
  // Kept so that BuildModuleMenu can set the tick again after it has filled the menu anew.
  int checkedModule = 0;
  bool hasRegisters = false, hasModules = false; // whether these menus have items; an empty menu is disabled
} bar;

// Marks the first letter as the key that opens the menu, unless the text already marks another one with '&'.
std::string WithLetter(const std::string &text) { return text.find('&') == text.npos ? "&" + text : text; }
std::string Title(int text) { return WithLetter(GetLangText(text).str()); }

// Marks the key letter of a menu item. `taken` has the letters of the items above it. If the first letter is taken,
// uses the first letter of another word, and if these are taken, any free letter.
std::string WithFreeLetter(std::string text, std::string &taken) {
  // "(-" stands for a separator line: it gets no key letter and takes none from the others.
  if (text == "(-") return text;
  const auto letterAt = [&](std::size_t place) {
    return static_cast<char>(std::toupper(static_cast<unsigned char>(text[place])));
  };
  // Without a tab, find returns npos and the minimum is the whole length. The text after a tab
  // names a shortcut, so no letter in it may be marked.
  const std::size_t end = std::min(text.find('\t'), text.size());
  // The first pass looks only at the starts of words, the second at every letter. Inserting '&'
  // ends both loops. With "CO" taken, "Close order" finds C and O taken in the first pass and
  // becomes "C&lose order" in the second.
  for (const bool anywhere : {false, true})
    for (std::size_t place = 0; place < end && text.find('&') == text.npos; place++) {
      const bool isFree = letterAt(place) >= 'A' && letterAt(place) <= 'Z' && taken.find(letterAt(place)) == taken.npos;
      if (isFree && (anywhere || place == 0 || text[place - 1] == ' ')) text.insert(place, "&");
    }
  // Also records a letter that the text had marked itself, so that later items avoid it. If no
  // letter was free, the item stays without a mark.
  if (const std::size_t mark = text.find('&'); mark != text.npos) taken += letterAt(mark + 1);
  return text;
}

// `letter` is the shortcut, pressed with Ctrl. Another key, such as F1, can stand at the end of `text`, after a tab.
desk::MenuLine LineOf(int command, std::string_view text, int letter) {
  if (text == "(-") return {};
  const std::size_t tab = text.find('\t');
  desk::MenuLine line{.command = command, .label = std::string(text.substr(0, tab))};
  // `letter` wins over a key named after the tab. With letter 0, "Contents\tF1" gives the label
  // "Contents" and the shortcut "F1".
  if (letter != 0)
    line.shortcut = std::string("Ctrl+") + static_cast<char>(letter);
  else if (tab != text.npos)
    line.shortcut = text.substr(tab + 1);
  return line;
}

// Only the small edition has the menu item `exchange`, and only the full edition has the menu item `jobList`.
bool IsOffered(int menu, int item) {
  if (menu != Menu::file || (item != FileItem::exchange && item != FileItem::jobList)) return true;
  // For `exchange` the right side is true, so the edition must be small; for `jobList` it is
  // false, so the edition must not be small.
  return IsSmallEdition() == (item == FileItem::exchange);
}

// The command comes from the item's own number, not from its position, so leaving out an item does
// not shift the others: `exchange` in the menu File is 105 in any case.
void AddMenu(const MenuEntry &menu) {
  std::vector<desk::MenuLine> lines;
  for (const MenuItemEntry &item : menu.items)
    if (IsOffered(menu.number, item.item))
      lines.push_back(LineOf(CommandOf(menu.number, item.item), item.text, item.shortcut));
  bar.menus[menu.number] = desktop->menus.add(menu.title);
  desktop->menus.fill(bar.menus[menu.number], lines);
}

// The numbers in WindowCommand follow the same rule as CommandOf: item 1 of menu 9 is 801.
void AddWindowMenu() {
  using namespace texts::Menus;
  const auto line = [](int command, int text) { return desk::MenuLine{command, GetLangText(text).str()}; };
  bar.menus[Menu::window] = desktop->menus.add(Title(texts::Menus::Window));
  desktop->menus.fill(bar.menus[Menu::window], {line(WindowCommand::cascade, Cascade),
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
  desktop->menus.fill(help, {{HelpCommand::contents, GetLangText(texts::Menus::Contents).str(), "F1"},
                             {HelpCommand::about, program + "..."}});
}

} // namespace

// The outer loop fixes the order File, Edit, Record on the bar, whatever their order in the
// language file.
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
    // Item -1 gives command 399, just below the range of the register entries, which starts at
    // 401. Its shortcut is Ctrl+0.
    lines.push_back(LineOf(CommandOf(Menu::registers, -1), GetLangText(texts::Menus::AllModules), '0'));
    lines.push_back({});
  }
  // Counts from 1, so entry 1 gets command 401 and Ctrl+1, entry 9 gets 409 and Ctrl+9, and entry
  // 10 gets 410 without a shortcut.
  int entry = 0;
  for (const NamedEntry &each : RegisterMenu()) {
    entry++;
    lines.push_back(LineOf(CommandOf(Menu::registers, entry), each.name, entry <= withKeys ? '0' + entry : 0));
  }
  desktop->menus.fill(bar.menus[Menu::registers], lines);
  bar.hasRegisters = !lines.empty();
}

void BuildModuleMenu() {
  if (IsSmallEdition()) return;
  std::vector<desk::MenuLine> lines;
  // Commands follow the position in the list: the first module gets 501. CheckCurrentModule counts
  // through the same list, so both must keep the same order.
  for (const NamedEntry &module : TheLanguage().modules)
    lines.push_back(LineOf(CommandOf(Menu::modules, static_cast<int>(lines.size()) + 1), module.name, 0));
  desktop->menus.fill(bar.menus[Menu::modules], lines);
  bar.hasModules = !lines.empty();
  CheckCurrentModule(bar.checkedModule);
}

void CheckCurrentModule(int module) {
  bar.checkedModule = module;
  // Each step of the loop goes to the next command, and lines that do not match lose their tick. A
  // number that is not in the list leaves no module ticked.
  int command = CommandOf(Menu::modules, 1);
  for (const NamedEntry &each : TheLanguage().modules)
    desktop->menus.checkCommand(bar.menus[Menu::modules], command++, each.number == module);
}

void PopUpModuleMenu() {
  if (!IsSmallEdition() && !shell.modal && !shell.menusRest) desktop->menus.popUp(bar.menus[Menu::modules]);
}

// ---- menus of the classes -----------------------------------------------------------------------------------------------

void MakeClassMenu(int windowClass) {
  // All class menus use the same commands, from 701 on, so a command has a meaning only together
  // with the class of the window. A separator also counts as a position.
  const WindowDesc &definition = GetWindowDef(windowClass);
  if (definition.menu.empty()) return;
  std::vector<desk::MenuLine> lines;
  std::string letters;
  int item = 0;
  for (const WindowMenuItem &each : definition.menu)
    lines.push_back(LineOf(CommandOf(Menu::ofClass, ++item), WithFreeLetter(each.text, letters), each.shortcut));
  // Needs the id of the menu Window, so BuildFrameMenus must have run before.
  const desk::MenuId menu = desktop->menus.add(Title(texts::Menus::Operations), bar.menus[Menu::window]);
  desktop->menus.fill(menu, lines);
  // Stays hidden until ShowClassMenu is called for this class.
  desktop->menus.show(menu, false);
  bar.ofClass[windowClass] = menu;
}

void ForgetClassMenu(int windowClass) {
  // For a class without a menu, extract returns an empty node and nothing is removed.
  if (const auto menu = bar.ofClass.extract(windowClass)) desktop->menus.remove(menu.mapped());
}

void ShowClassMenu(int windowClass) {
  for (const auto &[each, menu] : bar.ofClass) desktop->menus.show(menu, each == windowClass);
}

void EnableWindowMenuItem(Window window, int item, bool enabled) {
  const auto menu = bar.ofClass.find(WindowClassOf(window));
  if (menu != bar.ofClass.end()) desktop->menus.enableCommand(menu->second, CommandOf(Menu::ofClass, item), enabled);
}

// ---- greying ---------------------------------------------------------------------------------------------------

void EnableBarMenu(int menu, bool enabled) {
  // A request to enable an empty menu leaves it disabled. The flags take effect only here, so
  // filling a menu does not enable it until the next call.
  const bool isEmpty = (menu == Menu::registers && !bar.hasRegisters) || (menu == Menu::modules && !bar.hasModules);
  desktop->menus.enable(bar.menus[menu], enabled && !isEmpty);
}
// While `menusRest` is set, RefreshMenus returns at once, so it cannot undo the greying. The loop
// covers File to Modules; the menus Window, Help and those of the classes keep their state.
void RestMenus(bool rest) {
  shell.menusRest = rest;
  for (int menu = Menu::file; menu <= Menu::modules; menu++) EnableBarMenu(menu, !rest);
  UpdateToolbarButtons();
  shell.commandsChanged = true;
}

// Not for the menus "Operations", which have no id in `bar.menus`: EnableWindowMenuItem finds
// those by class.
void EnableMenuItem(int menu, int item, bool enabled) {
  desktop->menus.enableCommand(bar.menus[menu], CommandOf(menu, item), enabled);
}
