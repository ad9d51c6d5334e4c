// The door of the windows that are the program's own: navigators, reports, the login, the state of a server.
#pragma once

void JoinWindows();
