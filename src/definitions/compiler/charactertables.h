// Makes the character tables of a language from language/characters.txt.
#pragma once

#include "core/characters.h"
#include "definitions/compiler/faults.h"

#include <filesystem>
#include <optional>

struct LanguageCharacters {
  int number = 0; // of the language, as the company settings hold it
  CharacterTables tables;
};

// The language is named by its code, such as SWE. Its characters are taken into use: from then on desk::FromUtf8
// converts the sources for it. None when the source does not know the language.
std::optional<LanguageCharacters> ReadCharacters(const std::filesystem::path &source, std::string_view language,
                                                 Faults &faults);
