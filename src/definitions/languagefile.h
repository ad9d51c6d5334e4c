// Reads the language file.
#pragma once

#include "definitions/language.h"

#include <filesystem>

// Reads the content of a language file. Every length, position and count in it is checked, so that nobody has to
// check it again. A file that is damaged or cut gives a message instead, and the language is not touched.
std::string ReadLanguageFile(std::string_view file, Language &language);

// Loads the file and makes it the program's language. Answers with a message when it cannot.
std::string LoadDefinitions(const std::filesystem::path &file);
