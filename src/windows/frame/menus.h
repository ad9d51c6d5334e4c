// The menu bar and its commands.
//
// A menu line sends a number: 100 times that of its menu, less 100, and the number of the item. The menus that have no
// number in the language file count on from there.
#pragma once

#include "windows/window/window.h"

namespace Menu {
enum Number { file = 2, edit = 3, record = 4, registers = 5, modules = 6, help = 7, ofClass = 8, window = 9 };
}

void BuildFrameMenus();
void BuildRegisterMenu(); // after the module or the user has changed
void BuildModuleMenu();
void CheckCurrentModule(int module);

// A class has a menu of its own while one of its windows is open. It stands in the bar while one is current.
void MakeClassMenu(int windowClass);
void ForgetClassMenu(int windowClass);
void ShowClassMenu(int windowClass); // and no other

void EnableBarMenu(int menu, bool enabled); // of Menu
void EnableMenuItem(int menu, int item, bool enabled);
void EnableWindowMenuItem(Window window, int item, bool enabled); // of its class's own menu, from 1
void RefreshMenus(Window window);                                 // what is possible there; tells the rules

void FrameCommand(int number); // of a menu line
void FileCommand(Window window, int item);
void EditCommand(Window window, int item);
void RecordCommand(Window window, int item);
void PopUpModuleMenu(); // at the pointer

void ShowHelp(int topic); // 0: contents
