// The program from its start to its end.
#pragma once

#include <filesystem>
#include <string>

// Loads the language file from the folder OVRIN_HOME or, if there is none, from the folder of the executable. Returns
// an error message, or an empty text if the file was loaded.
std::string LoadLanguage();

// Runs the program. The global `desktop` must be set. If `database` is empty, the user chooses a database. With
// `serves` the program runs as a server, without a user of its own. Returns the exit code of the process, 0 if a
// database was open.
int RunProgram(const std::filesystem::path &database, bool serves = false);
