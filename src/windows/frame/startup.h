// The frame, the loops and the end of the program.
#pragma once

#include <string_view>

void OpenFrame(std::string_view title); // with its menus and bars; empty: the name of the program
void MainMessageLoop();                 // until the program ends or, for one window, EndModal

// Ends every loop. Whoever does it for the user asks first: CloseFrame in frame.h.
void QuitProgram();
bool IsQuitting();

void WaitCursor();
void ArrowCursor();
