// The numbers that menu items have in the language file.
#pragma once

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

// Command numbers of the menus Window and Help. The program makes these menus itself: the language file does not have
// them.
namespace WindowCommand {
enum {
  cascade = 801,
  rows = 802,    // places the windows one below the other; not in the menu
  columns = 803, // places the windows side by side; not in the menu
  arrangeIcons = 804,
  closeAll = 805,
  minimiseAll = 806,
  restoreAll = 807,
  savePosition = 808,
  resetPosition = 809
};
}
namespace HelpCommand {
enum { about = 100, contents = 601 };
}
constexpr int chooseModuleCommand = 500;

constexpr int CommandOf(int menu, int item) { return 100 * (menu - 1) + item; }
