// JoinWindows() registers the windows that belong to no module: navigators, reports, the login, the server status. It
// is called once, when the program starts.
#pragma once

void JoinWindows();
