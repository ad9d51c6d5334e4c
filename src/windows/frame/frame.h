// Receives all events of the desktop and passes them on to the code that handles them. Also ends the program.
#pragma once

#include "desk/desktop.h"

inline bool nobodyIsHere = false; // the program runs without a display, so it must not ask questions

desk::Program &FrameProgram(); // for desk::Loop::serve

bool QueryCloseAllWindows(); // closes all; false: the user keeps one open
bool MayLeaveOthers();       // asks the user first if clients work on this server
void CloseFrame();           // ends the program for the user; a job that runs is broken off first
bool IsToEnd();              // the program is ending, or will after the current job
