// JoinWindows() registers the windows that belong to no module, such as the lists of reports and jobs, the report
// window, the login and the server status. It is called once, when the program starts.
#pragma once

void JoinWindows();
