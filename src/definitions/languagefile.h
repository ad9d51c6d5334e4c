// Reads a language file: all texts, windows and registers of the program, compiled for one language.
#pragma once

#include "definitions/language.h"

#include <filesystem>

// Reads the content of a language file, and checks it. If it is damaged, returns what is wrong, and leaves `language`
// unchanged.
std::string ReadLanguageFile(std::string_view file, Language &language);

// The program looks for the files of these languages, in this order.
constexpr std::string_view LanguageCodes[] = {"SWE", "ENG", "USA", "FIN", "NOR", "RUS", "EST", "LAT",
                                              "LIT", "KAZ", "DAN", "ICE", "POL", "CZE", "ROM"};
// The first language whose file is in the folder, such as LOENG.WIN; empty when there is none.
std::filesystem::path FindLanguageFile(const std::filesystem::path &folder);
// Loads the file and makes it the program's language. Returns an empty text, or what is wrong with the file: the
// program shows this and ends.
std::string LoadDefinitions(const std::filesystem::path &file);
