#include "windows/startup.h"

int ProgramMain(std::string_view) { return {}; }
void MainMessageLoop() {}
void WaitCursor() {}
void ArrowCursor() {}
