// What the network needs of the rooms above it.
#pragma once

#include "database/network/headers.h"
#include "database/records/needs.h" // messages

// ---- windows --------------------------------------------------------------------------------------------------------

void QuitProgram();
bool IsQuitting();
std::optional<RequestClass> ClassOfOwnJob(); // of one that runs, and was started at the server's own screen
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

// The rights of the current session's user: to the record window of the register, to the window of the settings. What
// has no window, or is the user's own, everybody may change; but not what the rules derive.
bool MayChangeRegister(Register number);
bool HasRightToRegister(Register number); // the same, and tells him which one he lacks
bool MayChangeSettings(BlockNumber number);
bool MayRunAnyImport();
bool MayEndSessions(); // to persons
