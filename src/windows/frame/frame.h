// What the desktop tells the program, and where it goes.
#pragma once

#include "desk/desktop.h"

inline bool nobodyIsHere = false; // there is no display, and so nobody to be asked

desk::Program &FrameProgram(); // for desk::Loop::serve

bool QueryCloseAllWindows(); // false: one stays open
bool MayLeaveOthers();       // asks when others work in the company that is served here
void CloseFrame();           // the user wants to end the program; work that is under way is broken off first
bool IsToEnd();              // he wanted that, or a client has lost its server
