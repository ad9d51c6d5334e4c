// The desktop of a test, with a folder for the program's files. The program under test runs on it as long as it
// exists.
#pragma once

#include "core/services.h"
#include "desk/screenless/simulated_desktop.h"
#include "support/folder.h"

struct TestDesktop : desk::SimulatedDesktop {
  TestDesktop() { desktop = &interface; }
  ~TestDesktop() { desktop = nullptr; }

  TestFolder folder;
};
