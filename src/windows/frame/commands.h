// Opens and closes windows, and runs the commands of menus, buttons and keys.
#pragma once

#include "windows/window/window.h"

// ---- opening.cpp and closing.cpp -------------------------------------------------------------------------------------

struct WindowToOpen {
  Recid record = 0;     // below 1: a new record
  bool another = false; // true: opens a new window even if one of this class is open
  Window owner = 0;
};
Window OpenWindowOfClass(int windowClass, const WindowToOpen &how = {}); // 0: the window could not be opened
bool MayOpenWindowClass(int windowClass);                                // shows a message if the user may not
void OpenAttachedWindow(Window window);                                  // opens the note attached to the record
std::vector<NamedEntry> RegisterMenu(); // lists that the user may open in the current module
void OpenRegisterMenuEntry(int entry);  // opens list number `entry` of RegisterMenu(), from 1; -1: the module window

// If the record was changed, asks the user whether to store it, and stores it if he answers yes. False: the window has
// to stay open, as the user cancelled or the record could not be stored.
bool AskSaveChanges(Window window);
// Closes the window and all windows that it owns. Calls AskSaveChanges for each of them first. False: one of them has
// to stay open, so none was closed.
bool CloseWindowAsk(Window window);
bool MayCloseOwnedWindows(Window window); // calls AskSaveChanges for the owned windows, but closes none
// False: some windows are still open, as the user has cancelled or a record could not be stored. With `force`, all
// windows are closed even then.
bool CloseAllWindowsAsk(bool force);

// ---- commands on the current window ---------------------------------------------------------------------------------

// The commands of icons and buttons. The language file refers to them by these numbers.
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
  openRegister = 10, // opens a list from the menu "Registers", such as the list of customers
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
void DeleteRecordCommand(Window window); // asks the user first
void PreviousCommand(Window window);     // shows the previous record; lists and reports scroll up by a page
void NextCommand(Window window);
// Runs the window's main action, for Enter, OK and double-click: a list opens the selected record, a record is stored.
bool DefaultWindowAction(Window window);
void OpenSelectedRecord(Window window);

// ---- rowcommands.cpp ------------------------------------------------------------------------------------------------

void DeleteCommand(Window window); // deletes the marked row of the record; if no row is marked, the selected text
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
