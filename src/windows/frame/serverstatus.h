// The status window of a server: company, database figures, latest log entry, and a list of all connected clients. The
// user at the server can end their sessions.
#pragma once

#include "windows/window/contents.h"
#include "windows/window/events.h"

extern const WindowContents ServerContents;
std::span<const WindowRules> ServerWindowRules();

void RefreshServerFigures(); // can be called often, as it paints only if a figure has changed
// True for the menu item "End session". It also works while the server runs a client's job, so that the user can end
// that job. All other commands are ignored then.
bool IsEndSessionCommand(int command);
