// Reads the language file.
#pragma once

#include "definitions/language.h"

#include <filesystem>

// Reads the content of a language file. Every length, position and count in it is checked, so that nobody has to
// check it again. A file that is damaged or cut answers with what is wrong, and the language is not touched.
std::string ReadLanguageFile(std::string_view file, Language &language);

// The languages that a program looks for, in this order.
constexpr std::string_view LanguageCodes[] = {"SWE", "ENG", "USA", "FIN", "NOR", "RUS", "EST", "LAT",
                                              "LIT", "KAZ", "DAN", "ICE", "POL", "CZE", "ROM"};
// The first language whose file is in the folder, such as LOENG.WIN; empty when there is none.
std::filesystem::path FindLanguageFile(const std::filesystem::path &folder);
// Loads the file and makes it the program's language. Answers with a message when it cannot; then the program ends.
std::string LoadDefinitions(const std::filesystem::path &file);
