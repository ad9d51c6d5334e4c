// Commands on windows: opening, closing with the question whether to store, and what menus, buttons and keys ask for.
#pragma once

#include "windows/window/window.h"

// ---- opening.cpp and closing.cpp -------------------------------------------------------------------------------------

struct WindowToOpen {
  Recid record = 0;     // below 1: a new one
  bool another = false; // also when one of the class is open
  Window owner = 0;
};
Window OpenWindowOfClass(int windowClass, const WindowToOpen &how = {}); // 0: it cannot be opened
bool MayOpenWindowClass(int windowClass);                                // else it tells why not
void OpenAttachedWindow(Window window);                                  // the note that belongs to the record
std::vector<NamedEntry> RegisterMenu(); // the lists that the user may open in the current module, in their order
void OpenRegisterMenuEntry(int entry);  // from 1; -1: the module window of the small edition

// Whether to store what has been changed; stores it when the user wants that. False: the window has to stay open.
bool AskSaveChanges(Window window);
// Asks for the windows that it owns, too, and closes none before all may close. False: they stay.
bool CloseWindowAsk(Window window);
bool MayCloseOwnedWindows(Window window); // asks for them, and closes none
bool CloseAllWindowsAsk(bool force);      // one after the other; with `force` they close whatever the answer

// ---- commands on the current window ---------------------------------------------------------------------------------

// By their numbers in icons and buttons.
enum class ToolCommands {
  previous = 1,
  next = 2,
  newRecord = 3,
  duplicate = 4,
  revert = 5,
  deleteRecord = 6,
  pasteSpecial = 7,
  defaultAction = 8,
  print = 9,
  openRegister = 10, // with its place in the register menu
  openDatabase = 11,
  exports = 12,
  reports = 13,
  quit = 14,
  registers = 15,
  jobList = 16,
  documents = 17,
  selectModule = 18,
  openWindow = 19,
  runToScreen = 20,
  runToFile = 21,
  attachedWindow = 999,
};
void ToolCommand(Window window, ToolCommands command, int value = 0);

void NewRecordCommand(Window window);
void DuplicateCommand(Window window);
void RevertCommand(Window window);
void DeleteRecordCommand(Window window); // asks before
void PreviousCommand(Window window);     // a page of a list, or the record before
void NextCommand(Window window);
bool DefaultWindowAction(Window window); // of Enter, OK and double-click. False: a rule has done something else
void OpenSelectedRecord(Window window);

// ---- rowcommands.cpp ------------------------------------------------------------------------------------------------

void DeleteCommand(Window window); // the marked row, else what is selected
void DeleteOrCloseRow(Window window, int row);
void InsertRowCommand(Window window, int row);
void SelectFocusRow(Window window);

// ---- running.cpp ----------------------------------------------------------------------------------------------------

void PrintCommand(Window window);
void RunToScreenCommand(Window window);
void RunToFileCommand(Window window);
void RunSpecification(Window window);
void RunExportSpecification(Window window);
void RunMaintenanceSpecification(Window window);
