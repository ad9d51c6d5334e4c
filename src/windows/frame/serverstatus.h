// The status window of a server: company, database figures, latest log entry, and a list of all connected clients. The
// user at the server can end their sessions.
#pragma once

#include "windows/window/contents.h"
#include "windows/window/events.h"

extern const WindowContents ServerContents;
std::span<const WindowRules> ServerWindowRules();

void RefreshServerFigures(); // costs little: it paints only if a figure has changed
// "End session" also works while a client's job runs here, as the user may want to end that job. Other commands wait.
bool IsEndSessionCommand(int command);
