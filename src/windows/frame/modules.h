// The login, and the module in which the user works. Lists, menus and icons offer only what belongs to this module.
#pragma once

#include "windows/window/events.h"

constexpr int serverModule = 1; // shows the server status; entering it closes all windows
constexpr int systemModule = 2; // the current module after the first login; favourites can only be created in this one

int CurrentModule();           // 0: none
void SelectModule(int module); // -1 lets the user choose
str255 ModuleName(int module);
std::string_view NameInMenu(Register number); // empty if the register is not in the menu
// Whether menus and lists now show the entries of `module`. Entries of module 0 are shown in every module.
bool IsEntryOfModule(int module);
bool EnsureLoggedIn();      // shows the login if needed; false: the user cancelled it
void OpenAnotherDatabase(); // asks the user for a database file; without one, ends the program

void EndModal(bool gaveUp = false); // closes the login; `gaveUp`: the user cancelled it

void ServeOthers(); // makes this program a server, and logs out the user who sits at it

std::span<const WindowRules> ModuleWindowRules(); // event handlers for the only window in modules.cpp, the login
