/*
 * Here the current module stays 0, every entry is offered and logins succeed.
 */
#include "windows/modules.h"

int CurrentModule() { return {}; }
void SelectModule(int) {}
str255 ModuleName(int) { return {}; }
bool IsEntryOfModule(int) { return true; }
bool EnsureLoggedIn() { return true; }
void ModalLoop(Window) {}
void EndModal() {}
