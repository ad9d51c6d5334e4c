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

// Reads the tables of a language, which is named by its code, such as SWE. Its character set is in use afterwards, so
// that desk::FromUtf8 converts texts to it. Returns nothing if the source does not have the language.
std::optional<LanguageCharacters> ReadCharacters(const std::filesystem::path &source, std::string_view language,
                                                 Faults &faults);
