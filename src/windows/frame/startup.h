// Opens the frame, runs the event loops and ends the program.
#pragma once

#include <string_view>

void OpenFrame(std::string_view title); // opens it with menus and bars; empty title: the program's name
void MainMessageLoop();                 // returns when the program ends or EndModal is called

// Ends every event loop without asking. If the user wants to end the program, call CloseFrame (frame.h): it asks first.
void QuitProgram();
bool IsQuitting();

void WaitCursor();
void ArrowCursor();
