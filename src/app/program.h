// main() calls RunProgram(), and RunProgram() calls LoadLanguage().
#pragma once

#include <filesystem>
#include <string>

// Loads the language file from the folder OVRIN_HOME or, if there is none, from the folder of the executable. Returns
// an error message, or an empty text if the file was loaded.
std::string LoadLanguage();

// Runs the program; the global `desktop` must be set. If `database` is empty, the user chooses one. `serves`: runs as a
// server, without a display. Returns the exit code of the process: 1 if the work could not begin.
int RunProgram(const std::filesystem::path &database, bool serves = false);
