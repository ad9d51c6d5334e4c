// The login, and the module in which the user works: it filters what lists, menus and icons offer.
#pragma once

#include "windows/window.h"

int CurrentModule();           // 0: none
void SelectModule(int module); // -1 lets the user choose
str255 ModuleName(int module);
bool IsEntryOfModule(int module); // offered in the current one
bool EnsureLoggedIn();            // false: the user gave up

// Works on one window only, until EndModal.
void ModalLoop(Window window);
void EndModal();
