// Functions that the network calls, but that the folders built on it define (docs/architecture.md).
#pragma once

#include "database/network/headers.h"
#include "database/records/needs.h" // for the functions that show messages

// ---- windows --------------------------------------------------------------------------------------------------------

void QuitProgram();
bool IsQuitting();
std::optional<RequestClass> ClassOfOwnJob(); // class of the job that runs for the server's own screen; none: no job
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

// Whether the user of the current session may change records of the register, or the settings. A user without an access
// group may change everything. All others need the right to the window in which the records or settings are edited, if
// there is one. They may never change records that the rules derive from documents.
bool MayChangeRegister(Register number);
bool HasRightToRegister(Register number); // as MayChangeRegister, with a message that names the missing right
bool MayChangeSettings(BlockNumber number);
bool MayRunAnyImport();
bool MayEndSessions(); // needs the right to the register of users
