// What the desktop tells the program, and where it goes.
#pragma once

#include "desk/desktop.h"

desk::Program &FrameProgram(); // for desk::Loop::serve

bool QueryCloseAllWindows(); // false: one stays open
void CloseFrame();           // the user wants to end the program; work that is under way is broken off first
