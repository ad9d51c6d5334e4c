// The menu bar and its commands.
#pragma once

#include "windows/window.h"

void BuildFrameMenus();
void BuildRegisterMenu(); // after the module has changed
void BuildModuleMenu();
void CheckCurrentModule(int module);

// A class has a menu of its own while one of its windows is open. It stands in the bar while one is current.
void MakeClassMenu(int windowClass);
void ForgetClassMenu(int windowClass);
void InsertClassMenu(Window window);
void RemoveClassMenu(Window window);

void EnableBarMenu(int menu, bool enabled); // 2 to 6
void EnableFrameMenus(bool enabled);        // all of them
void EnableMenuItem(int menu, int item, bool enabled);
void EnableWindowMenuItem(Window window, int item, bool enabled); // of its class's own menu, from 1
void RefreshMenus(Window window);                                 // what is possible there; tells the rules

void FrameCommand(int number); // of a menu line
void FileCommand(Window window, int item);
void EditCommand(Window window, int item);
void RecordCommand(Window window, int item);
void PopUpModuleMenu(); // at the pointer

void ShowHelp(int topic); // 0: contents
