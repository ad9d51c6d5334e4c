// The list of texts that some windows have: navigators, choices, the sessions of a server.
#include "core/services.h"
#include "windows/window/windowrecord.h"

bool WindowHasListBox(Window window) { return WindowAt(window).listBox != 0; }
void ListBoxSelectFirst(Window window) {
  if (!WindowHasListBox(window)) return;
  desktop->windows.selectLine(WindowAt(window).listBox, 0);
  desktop->windows.focus(WindowAt(window).listBox);
}
int ListBoxSelection(Window window) {
  return WindowHasListBox(window) ? desktop->windows.selectedLine(WindowAt(window).listBox) : -1;
}
