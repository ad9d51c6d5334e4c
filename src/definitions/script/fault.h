// A mistake in a script, or what stopped one that ran. Thrown inside the script room and caught at its doors
// (script.h); code that compiles or runs scripts itself, such as the build tool, catches it there.
#pragma once

#include <string>

struct ScriptFault {
  std::string message;
  std::string file;   // empty: a text that was typed
  int line = 0;       // in it, from 1
  std::string source; // that line, when the text has a mistake
};
