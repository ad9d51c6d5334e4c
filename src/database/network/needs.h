// database/network calls these functions, but other source folders define them, because it must not depend on those.
#pragma once

#include "database/network/headers.h"
#include "database/records/needs.h"

// ---- windows --------------------------------------------------------------------------------------------------------

void QuitProgram();
bool IsQuitting();
// The class of the job that a user has started at the server's own screen; nothing if there is none.
std::optional<RequestClass> ClassOfOwnJob();
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

// Whether the user may change records of this register, or these settings. He needs the right to the window in which
// they are edited. Records that the program fills in from documents, such as balances, have no window, and cannot be
// changed in this way. A user without an access group may change everything.
bool MayChangeRegister(Register number);
bool HasRightToRegister(Register number); // like MayChangeRegister, and shows a message if the user lacks the right
bool MayChangeSettings(BlockNumber number);
bool MayRunAnyImport();
bool MayEndSessions(); // true if the user may change the register of users
