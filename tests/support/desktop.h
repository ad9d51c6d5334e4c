// A simulated desktop for a test, with a folder for the program's files. The program under test uses this desktop as
// long as the object exists.
#pragma once

#include "core/services.h"
#include "desk/screenless/simulated_desktop.h"
#include "support/folder.h"

struct TestDesktop : desk::SimulatedDesktop {
  TestDesktop() { desktop = &interface; }
  ~TestDesktop() { desktop = nullptr; }

  TestFolder folder;
};
