// The program from its start to its end.
#pragma once

#include <filesystem>
#include <string>

// Loads the language file of the program's folder or, when it has none, that beside the program. Answers with what is
// wrong.
std::string LoadLanguage();

// On the open desktop. Without a path the user chooses the database. With `serves` nobody works here: the program is there
// for its clients. The answer is that of the process: 0 when a database was open.
int RunProgram(const std::filesystem::path &database, bool serves = false);
