// A mistake in a script, or the reason why a running script was stopped. The functions of script.h catch it; code that
// uses Compiler or ScriptMachine itself has to do so, too.
#pragma once

#include <string>

struct ScriptFault {
  std::string message; // empty: the user stopped the script
  std::string file;    // path of the script; empty for a formula in a field
  int line = 0;        // in the file, from 1
  std::string source;  // text of the line, if the compiler found the mistake
};
