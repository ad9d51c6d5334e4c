// List boxes: lists of texts from which the user chooses, such as the list of reports.
#include "core/services.h"
#include "core/text.h"
#include "windows/records/typing.h"
#include "windows/window/windowrecord.h"

bool WindowHasListBox(Window window) { return WindowAt(window).listBox != 0; }
void ListBoxSelectFirst(Window window) {
  if (!WindowHasListBox(window)) return;
  desktop->windows.selectLine(WindowAt(window).listBox, 0);
  desktop->windows.focus(WindowAt(window).listBox);
}

namespace {

// The letters that the user has typed to find a line in the list.
struct Search {
  desk::ControlId list = 0;
  std::string text;
  long last = 0; // milliseconds
} search;

// Searches for a line that begins with `text`, first from line `from` to the end, then from the top. -1: not found.
int LineLike(desk::ControlId list, std::string_view text, int from = 0) {
  int after = -1, before = -1;
  for (int line = 0;; line++) {
    const std::string entry = desktop->windows.line(list, line);
    if (entry.empty()) return after >= 0 ? after : before;
    if (PStrCompareN(text.size() + 1, entry, text) != 0) continue;
    int &found = line >= from ? after : before;
    if (found < 0) found = line;
  }
}

} // namespace

void TypeInListBox(Window window, char letter) {
  constexpr long pause = 1000;
  const desk::ControlId list = WindowAt(window).listBox;
  const bool isSame = search.list == list, goesOn = isSame && desktop->machine.milliseconds() - search.last <= pause;
  const std::string alone(1, letter);
  int line = goesOn ? LineLike(list, search.text + letter) : -1;
  if (line >= 0) {
    search.text += letter;
  } else { // typing the same letter again selects the next line with it
    const bool again = isSame && search.text == alone;
    search.text = alone;
    line = LineLike(list, alone, again ? desktop->windows.selectedLine(list) + 1 : 0);
  }
  search.list = list;
  search.last = desktop->machine.milliseconds();
  line < 0 ? desktop->machine.beep() : desktop->windows.selectLine(list, line);
}

int ListBoxSelection(Window window) {
  return WindowHasListBox(window) ? desktop->windows.selectedLine(WindowAt(window).listBox) : -1;
}
