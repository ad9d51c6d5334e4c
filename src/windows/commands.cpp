#include "windows/commands.h"

Window OpenWindowOfClass(int windowClass, const WindowToOpen &) { return CreateWindowOfClass(windowClass); }
bool MayOpenWindowClass(int) { return true; }
bool AskSaveChanges(Window) { return true; }
bool CloseWindowAsk(Window) { return true; }
bool CloseAllWindowsAsk(bool) { return true; }
void ToolCommand(Window, ToolCommands, int) {}
void NewRecordCommand(Window) {}
void DuplicateCommand(Window) {}
void RevertCommand(Window) {}
void PreviousCommand(Window) {}
void NextCommand(Window) {}
void PrintCommand(Window) {}
void RunToScreenCommand(Window) {}
void RunToFileCommand(Window) {}
void OpenAttachedWindow(Window) {}
void OpenRegisterMenuEntry(int) {}
void DeleteCommand(Window) {}
void DeleteOrCloseRow(Window, int) {}
void InsertRowCommand(Window, int) {}
void SelectFocusRow(Window) {}
bool DefaultWindowAction(Window) { return true; }
void OpenSelectedRecord(Window) {}
void RunSpecification(Window) {}
void RunExportSpecification(Window) {}
void RunMaintenanceSpecification(Window) {}
