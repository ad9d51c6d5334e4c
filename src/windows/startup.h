// Start, loops and end of the program.
#pragma once

#include <string_view>

// Runs until the user ends it. The command line is empty or the path of a database.
int ProgramMain(std::string_view commandLine);
void MainMessageLoop(); // until `quit` or, nested, `modalDone`

void WaitCursor();
void ArrowCursor();
