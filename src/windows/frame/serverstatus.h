// The window of a server: whose books it keeps, how its database is doing, the latest entry of its log, and a list of
// everybody who is connected. Whoever sits there can end one of those sessions.
#pragma once

#include "windows/window/contents.h"
#include "windows/window/events.h"

extern const WindowContents ServerContents;
std::span<const WindowRules> ServerWindowRules();

void RefreshServerFigures(); // cheap while they are what they were
// Unlike all other commands it also works in the middle of a client's job, which may be the reason for it.
bool IsEndSessionCommand(int command);
