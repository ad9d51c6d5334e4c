// database/network calls these functions, but other source folders define them, because it must not depend on those.
#pragma once

#include "database/network/headers.h"
#include "database/records/needs.h"

// ---- windows --------------------------------------------------------------------------------------------------------

void QuitProgram();
bool IsQuitting();
// The kind of job that is running at the server's own screen; nothing if there is none.
std::optional<RequestClass> ClassOfOwnJob();
void ShowProgressText(std::string_view text);
void CloseProgressWindow();

// Whether the user may change records of this register. He needs the right to the window in which they are edited.
bool MayChangeRegister(Register number);
bool HasRightToRegister(Register number); // like MayChangeRegister, and shows a message if the user lacks the right
bool MayChangeSettings(BlockNumber number);
bool MayRunAnyImport();
bool MayEndSessions(); // whether the user may log out other users
