// Opens the program's main window, runs the event loops and ends the program.
#pragma once

#include <string_view>

void OpenFrame(std::string_view title); // opens the main window with its menus; empty title: the program's name
void MainMessageLoop();                 // returns when the program ends or EndModal is called

// Ends the program without asking whether to store open records. CloseFrame (frame.h) asks first: call that one when
// the user wants to leave.
void QuitProgram();
bool IsQuitting();

void WaitCursor();
void ArrowCursor();
