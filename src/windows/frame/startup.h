// Opens the frame, runs the event loops and ends the program.
#pragma once

#include <string_view>

void OpenFrame(std::string_view title); // opens the frame with its menus and bars; empty title: the program's name
void MainMessageLoop();                 // returns when the program ends or EndModal is called

// Ends the program without asking the user. If he ends it himself, call CloseFrame (frame.h) instead, which asks
// whether to store his changes.
void QuitProgram();
bool IsQuitting();

void WaitCursor();
void ArrowCursor();
