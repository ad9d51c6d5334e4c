// Makes the character tables of a language from language/characters.txt.
#pragma once

#include "core/characters.h"
#include "definitions/compiler/faults.h"

#include <filesystem>
#include <optional>

struct LanguageCharacters {
  int number = 0; // number of the language in the company settings
  CharacterTables tables;
};

// Reads the tables of a language, which is named by its code, such as SWE. From then on, desk::FromUtf8 converts texts
// to the character set of this language. Returns nothing if characters.txt does not have the language.
std::optional<LanguageCharacters> ReadCharacters(const std::filesystem::path &source, std::string_view language,
                                                 Faults &faults);
