#include "windows/window/keys.h"

#include "blocks/CompanyBlock.h"
#include "classes/frame.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "definitions/script/script.h"
#include "values/Country.h"
#include "windows/frame/commands.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/jobs/navigators.h"
#include "windows/lists/choices.h"
#include "windows/lists/lists.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/focus.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"
#include "windows/window/contents.h"
#include "windows/window/controls.h"
#include "windows/window/kinds.h"
#include "windows/window/scrolling.h"

#include <algorithm>

// ---- Enter, Tab and control characters ----------------------------------------------------------------------------------

namespace {

void Enter(Window window, bool shift) {
  if (!IsWindowOpen(window)) return;
  if (IsWindowIconic(window)) return RestoreWindow(window);
  if (shift || WindowHasListBox(window) || IsList(window) || !HasPlaceAfterEnter(window))
    DefaultWindowAction(window);
  else if (const int row = MarkedMatrixRow(window); row >= 0)
    InsertRowCommand(window, row);
  else
    MoveFocus(window, FocusMove::enter);
}

void MoveRow(Window window, int step, bool extend) {
  if (const int marked = MarkedMatrixRow(window); marked >= 0) {
    const int row = std::clamp(marked + step, 0, MatrixMaxRows(window) - 1);
    ScrollMatrixRowIntoView(window, row);
    MarkMatrixRow(window, row);
    SetCurrentMatrixRow(window, row);
  } else if (IsList(window)) {
    MoveListCursor(window, step, extend);
  } else {
    MoveFocus(window, step < 0 ? FocusMove::rowUp : FocusMove::rowDown);
  }
}

void OpenNavigatorClass(int windowClass) {
  if (DatabaseIsOpen()) OpenWindowOfClass(windowClass);
}

constexpr int backspace = 8, ctrlEnter = 10, rowUp = 30, rowDown = 31;
constexpr char Ctrl(char letter) { return static_cast<char>(letter - 'A' + 1); }

// Runs the command of a control character, such as Ctrl+Z. False: the character has no meaning in this window.
bool WindowKey(Window window, int character, bool shift) {
  switch (character) {
  case backspace:
    if (HasEditor(window) || (MarkedMatrixRow(window) < 0 && !HasSelectedContents(window))) return false;
    DeleteCommand(window);
    return true;
  case '\t': return MoveFocus(window, shift ? FocusMove::previous : FocusMove::next), true;
  case ctrlEnter: return PasteSpecial(window), true;
  case '\r': return Enter(window, shift), true;
  case rowUp: return MoveRow(window, -1, shift), true;
  case rowDown: return MoveRow(window, +1, shift), true;
  case Ctrl('A'): return EditCommand(window, EditItem::selectAll), true;
  case Ctrl('C'): return EditCommand(window, EditItem::copy), true;
  case Ctrl('V'): return EditCommand(window, EditItem::paste), true;
  case Ctrl('X'): return EditCommand(window, EditItem::cut), true;
  case Ctrl('Z'): return EditCommand(window, EditItem::undo), true;
  case Ctrl('N'):
    if (WindowCommandState(window).newRecord) NewRecordCommand(window);
    return true;
  case Ctrl('K'):
    if (WindowCommandState(window).newRecord) DuplicateCommand(window);
    return true;
  case Ctrl('W'):
    if (WindowClassOf(window) != LoginClass) CloseWindowAsk(window);
    return true;
  case Ctrl('P'): return PrintCommand(window), true;
  case Ctrl('D'): return OpenNavigatorClass(DocumentNavClass), true;
  case Ctrl('R'): return OpenNavigatorClass(ReportNavClass), true;
  case Ctrl('U'): return OpenNavigatorClass(JobNavClass), true;
  default: return false;
  }
}

// ---- what is typed ------------------------------------------------------------------------------------------------------

// The window that gets a typed key: a pop-up if it has the keyboard, otherwise the current window.
Window WindowOfKey(desk::WindowId shown) {
  const Window window = WindowOfHandle(shown);
  return window ? window : shell.current;
}

// In these countries Tab moves the focus as Enter does.
bool TakesTabAsEnter() { return GetCountryCode() == Country::denmark || GetCountryCode() == Country::iceland; }

// Types a character into the field that has the focus, or into the first field if none has it. Typing locks the record.
bool TypeIntoWindow(Window window, char character) {
  if (!IsWindowOpen(window)) return false;
  if (IsWindowIconic(window)) return true; // ignored: the user would not see the text
  if (!HasEditor(window) && WindowHasListBox(window)) return TypeInListBox(window, character), true;
  if (!HasEditor(window)) MoveFocus(window, FocusMove::first);
  if (!HasEditor(window)) return false;
  if (!BeginTyping(window)) return true;
  shell.commandsChanged = true;
  if (character == backspace) return false; // the editor deletes the character
  TypeChar(window, character);
  return true;
}

} // namespace

bool TypedCharacter(const desk::Typed &typed) {
  const Window window = WindowOfKey(typed.window);
  if (!IsWindowOpen(window) && typed.character == '*') RunScriptFile("test.oal");
  if (!IsIdle()) return true; // the program is busy, so the key is ignored
  int character = typed.character;
  if (character < ' ') {
    const int windowClass = WindowClassOf(window);
    if ((windowClass == AboutClass || windowClass == ProgressClass) && (character == Ctrl('C') || character == '\r'))
      return false;
    if (character == '\t' && !typed.shift && TakesTabAsEnter()) character = '\r';
    // Only Backspace goes on to TypeIntoWindow, which locks the record. Other control characters are ignored.
    if (WindowKey(window, character, typed.shift) || character != backspace) return true;
  }
  return TypeIntoWindow(window, static_cast<char>(typed.character));
}

// ---- other keys ---------------------------------------------------------------------------------------------------------

namespace {

// The last arrow key. If the whole text of a field is selected, only the second press of the key leaves the field.
desk::Key lastArrow = desk::Key::none;

bool LeavesField(Window window, desk::Key arrow) {
  const bool again = std::exchange(lastArrow, arrow) == arrow;
  if (!HasEditor(window)) return false;
  const auto [from, to] = EditorSelection(window);
  const int end = static_cast<int>(EditorText(window).size());
  switch (arrow) {
  case desk::Key::left: return to <= 0 || (from <= 0 && again);
  case desk::Key::right: return from >= end || (to >= end && again);
  default: return true;
  }
}

bool ArrowKey(Window window, desk::Key arrow, bool shift) {
  const bool back = arrow == desk::Key::left || arrow == desk::Key::up;
  const bool vertical = arrow == desk::Key::up || arrow == desk::Key::down;
  if ((IsList(window) && (vertical || HasListPosition(window))) || (vertical && MarkedMatrixRow(window) >= 0)) {
    if (IsIdle()) MoveRow(window, back ? -1 : +1, shift);
    return true;
  }
  if (const WindowContents &contents = ContentsOf(window); contents.arrow && !HasEditor(window)) {
    if (IsIdle()) contents.arrow(window, arrow, shift);
    return true;
  }
  if (!LeavesField(window, arrow)) return false;
  if (IsIdle()) switch (arrow) {
    case desk::Key::left: MoveFocus(window, FocusMove::previous); break;
    case desk::Key::up: MoveFocus(window, FocusMove::rowUp); break;
    case desk::Key::right: MoveFocus(window, FocusMove::next); break;
    default: MoveFocus(window, FocusMove::rowDown);
    }
  return true;
}

// Returns true if the field may not be changed, so that the key is ignored. Otherwise the editor gets the key and
// deletes the text.
bool DeleteKey(Window window) {
  shell.commandsChanged = true;
  return HasEditor(window) && !BeginTyping(window);
}

void MnemonicKey(Window window, char letter) {
  const WindowDesc &definition = WindowDefinition(window);
  const auto mnemonic = static_cast<std::uint8_t>(letter);
  if (const int item = ControlOfLetter(window, mnemonic); item >= 0) return UseControl(window, item);
  for (int column = 0; column < static_cast<int>(definition.listColumns.size()); column++)
    if (const ListColumn &heading = definition.listColumns[column];
        heading.mnemonic == mnemonic && !heading.key.empty())
      return ToggleListSort(window, column);
}

void GoToEnd(Window window, desk::ScrollStep end) {
  if (IsList(window) && !HasEditor(window))
    SelectListEnd(window, end == desk::ScrollStep::bottom);
  else if (WindowTypeOf(window) == wtReport)
    ScrollWindowView(window, end);
}

// Ctrl+Shift with a letter types national letters in the Polish version, so it cannot choose controls there.
bool IsPolish() { return DatabaseIsOpen() && Settings<CompanyBlock>().LangNumber == Country::poland; }

// The Polish help has a page for each window. The windows that list reports, jobs, documents and registers have a page
// for each module, as their contents depend on the module.
int HelpTopic(Window window) {
  if (!IsPolish()) return 0;
  switch (const int windowClass = WindowClassOf(window)) {
  case ReportNavClass:
  case JobNavClass:
  case DocumentNavClass:
  case WindowNavClass: return windowClass + 1000 * CurrentModule();
  default: return windowClass;
  }
}

} // namespace

bool KeyPreTranslate(const desk::KeyDown &key) {
  const Window window = WindowOfKey(key.window);
  // Ctrl+Tab goes to the next window. It does nothing during the login, which is modal.
  if (key.ctrl && key.key == desk::Key::tab) return shell.modal;
  if (key.ctrl && key.shift && !IsPolish()) {
    if (key.letter && IsIdle()) MnemonicKey(window, key.letter);
    return true;
  }
  switch (key.key) {
  case desk::Key::escape: // Esc closes windows with a list to choose from; elsewhere it only breaks off a running job
    if (IsIdle() && (IsNavigator(window) || IsChoiceWindow(window))) CloseWindowAsk(window);
    return true;
  case desk::Key::pageUp:
    if (IsIdle()) PreviousCommand(window);
    return IsWindowOpen(window) && !WindowHasListBox(window);
  case desk::Key::pageDown:
    if (IsIdle()) NextCommand(window);
    return IsWindowOpen(window) && !WindowHasListBox(window);
  case desk::Key::home: GoToEnd(window, desk::ScrollStep::top); return false;
  case desk::Key::end: GoToEnd(window, desk::ScrollStep::bottom); return false;
  case desk::Key::left:
  case desk::Key::right:
  case desk::Key::up:
  case desk::Key::down: return ArrowKey(window, key.key, key.shift);
  case desk::Key::del: return DeleteKey(window);
  case desk::Key::f1: return ShowHelp(HelpTopic(window)), true;
  default: break;
  }
  if (!key.ctrl || key.letter < '0' || key.letter > '9') return false;
  if (IsIdle()) OpenRegisterMenuEntry(key.letter == '0' ? -1 : key.letter - '0');
  return true;
}
