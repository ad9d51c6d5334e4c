// Reads the files of scripts.
#pragma once

#include <string>
#include <string_view>

struct ScriptSource {
  std::string file; // its path
  std::string text;
};

// Looks for the file in the folder of `askedBy`, the script that includes it, and then in the program's folder. Throws
// a ScriptFault when the file cannot be read or is too large.
ScriptSource ReadScriptSource(std::string_view name, std::string_view askedBy = {});
