// Commands on windows: open them, close them with a question, and all that menus, buttons and keys can do.
#pragma once

#include "windows/window/window.h"

// ---- opening.cpp and closing.cpp -------------------------------------------------------------------------------------

struct WindowToOpen {
  Recid record = 0;     // below 1: a new record
  bool another = false; // open a second window if the class has one open
  Window owner = 0;
};
Window OpenWindowOfClass(int windowClass, const WindowToOpen &how = {}); // 0: it could not be opened
bool MayOpenWindowClass(int windowClass);                                // shows a message if not
void OpenAttachedWindow(Window window);                                  // the note attached to the record
std::vector<NamedEntry> RegisterMenu(); // lists that the user may open in the current module
void OpenRegisterMenuEntry(int entry);  // place in RegisterMenu(), from 1; -1: the module window of the small edition

// If the record was changed, asks the user whether to store it, and stores it if he answers yes. False: he cancelled or
// the record could not be stored, so the window has to stay open.
bool AskSaveChanges(Window window);
// First asks AskSaveChanges for the window and for all windows that it owns, then closes them. False: all stay open.
bool CloseWindowAsk(Window window);
bool MayCloseOwnedWindows(Window window); // only asks; closes nothing
bool CloseAllWindowsAsk(bool force);      // in turn; `force`: closes them whatever the user answers

// ---- commands on the current window ---------------------------------------------------------------------------------

// Numbers by which the language file gives icons and buttons their command.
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
  openRegister = 10, // `value`: place in the register menu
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
void PreviousCommand(Window window);     // the record before; in lists and reports a page up
void NextCommand(Window window);
bool DefaultWindowAction(Window window); // for Enter, OK and double-click; false: a rule refused or did the work itself
void OpenSelectedRecord(Window window);

// ---- rowcommands.cpp ------------------------------------------------------------------------------------------------

void DeleteCommand(Window window); // deletes the marked row, otherwise the selection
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
