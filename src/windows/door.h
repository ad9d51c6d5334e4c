// Adds the contents and rules of the windows that every module uses: navigators, reports, the login, the server status.
#pragma once

void JoinWindows();
