// The login, and the module in which the user works. Lists, menus and icons offer only what belongs to this module.
#pragma once

#include "windows/window/events.h"

constexpr int serverModule = 1; // shows the server status; entering it closes all windows
constexpr int systemModule = 2; // current after the first login; only here favourites can be made

int CurrentModule();           // 0: none
void SelectModule(int module); // -1 lets the user choose
str255 ModuleName(int module);
std::string_view NameInMenu(Register number); // empty if the menu of registers lacks it
bool IsEntryOfModule(int module);             // true if entries of `module` are offered in the current module
bool EnsureLoggedIn();                        // false: the user gave up
void OpenAnotherDatabase();                   // the user chooses it; the program ends if none is open afterwards

void EndModal(bool gaveUp = false); // closes the login; `gaveUp`: the user cancelled it

void ServeOthers(); // works as a server, with no user logged in at its own screen

std::span<const WindowRules> ModuleWindowRules(); // of the login window
