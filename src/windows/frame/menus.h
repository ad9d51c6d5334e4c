// The menu bar and its commands.
//
// The command number of a menu item is 100 * (menu - 1) + item, such as 203 for item 3 of the menu Edit (Menu::edit).
// Menus of the language file and menus that the program builds itself are numbered in the same way.
#pragma once

#include "windows/window/window.h"

namespace Menu {
enum Number { file = 2, edit = 3, record = 4, registers = 5, modules = 6, help = 7, ofClass = 8, window = 9 };
}

void BuildFrameMenus();
void BuildRegisterMenu(); // call this when the user enters another module, and after a login
void BuildModuleMenu();
void CheckCurrentModule(int module);

// A window class can have its own menu "Operations". It exists while a window of the class is open, and is visible
// while such a window is the current one.
void MakeClassMenu(int windowClass);
void ForgetClassMenu(int windowClass);
void ShowClassMenu(int windowClass); // hides the menus of all other classes

void EnableBarMenu(int menu, bool enabled); // `menu`: Menu::Number
void EnableMenuItem(int menu, int item, bool enabled);
void EnableWindowMenuItem(Window window, int item, bool enabled); // `item`: position in the menu "Operations", from 1
// Enables the menu items that are possible in this window. The window's own code (`activated` in WindowRules) can then
// enable or disable others.
void RefreshMenus(Window window);

void FrameCommand(int number); // runs the command of a menu item
void FileCommand(Window window, int item);
void EditCommand(Window window, int item);
void RecordCommand(Window window, int item);
void PopUpModuleMenu(); // opens the menu of modules at the mouse pointer

void ShowHelp(int topic); // `topic`: page of the help; 0: its contents
