// The program from its start to its end.
#pragma once

#include <filesystem>
#include <string>

// Loads the language file from the program's folder or, if there is none, from the folder of the executable. Returns
// the error message; empty: the file is loaded.
std::string LoadLanguage();

// Runs the program on the open desktop. Without a path the user chooses the database. With `serves` it runs as a
// server, and has no user of its own. Returns the exit code of the process: 0 when a database was open.
int RunProgram(const std::filesystem::path &database, bool serves = false);
