// Receives all events of the desktop and passes them on to the code that handles them. Also ends the program.
#pragma once

#include "desk/desktop.h"

inline bool nobodyIsHere = false; // the program runs without a display, so it must not ask questions

desk::Program &FrameProgram(); // passed to desk::Loop::serve

bool QueryCloseAllWindows(); // closes all windows; false: the user has cancelled, so a window is still open
bool MayLeaveOthers();       // if clients work on this server, asks the user whether to end it
void CloseFrame();           // called when the user ends the program; first breaks off a running job
bool IsToEnd();              // true if the program is ending, or will end after the current job
