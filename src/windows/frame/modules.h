// The login, and the module in which the user works: it filters what lists, menus and icons offer.
#pragma once

#include "windows/window/events.h"

constexpr int serverModule = 1; // status, sessions and log; entering it closes all windows
constexpr int systemModule = 2; // the first one after the login; favourites are made here

int CurrentModule();           // 0: none
void SelectModule(int module); // -1 lets the user choose
str255 ModuleName(int module);
std::string_view NameInMenu(Register number); // empty for one that the menu of registers does not have
bool IsEntryOfModule(int module); // offered in the current one
bool EnsureLoggedIn();            // false: the user gave up
void OpenAnotherDatabase();       // that the user chooses; the program ends when none is open afterwards

void EndModal(bool gaveUp = false); // the user has finished with the login, or given it up

void ServeOthers(); // and nobody is logged in here

std::span<const WindowRules> ModuleWindowRules(); // of the login window
