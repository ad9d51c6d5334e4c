// Tables that convert or compare characters. Each has 256 entries, one for each character, as all texts in the program
// are in one character set of one byte per character. The tables cover only ASCII until the language file is loaded.
#pragma once

#include "core/text.h"
#include "desk/charset.h"

using CharacterTable = std::array<std::uint8_t, 256>;

struct CharacterTables {
  desk::CharacterSet set = desk::CharacterSet::western; // maps the characters to Unicode
  // Texts in the program are in the Windows character set of the language. Databases, clients and text files may use
  // the Macintosh character set: `fromForeign` converts texts from it, `toForeign` into it.
  CharacterTable fromForeign, toForeign;
  CharacterTable order; // the weight of each character when texts are compared
  CharacterTable linePrinter, linePrinterAccents;
  CharacterTable foreignCapitals, capitals;

  constexpr CharacterTables() {
    for (std::size_t c = 0; c < 256; c++) {
      fromForeign[c] = toForeign[c] = linePrinter[c] = static_cast<std::uint8_t>(c);
      linePrinterAccents[c] = ' ';
      capitals[c] = static_cast<std::uint8_t>(c >= 'a' && c <= 'z' ? c - 32 : c);
    }
    foreignCapitals = order = capitals;
  }
};

extern CharacterTables characters; // the tables in use
// Replaces the tables in use, and sets the character set from which texts are converted to Unicode.
void UseCharacters(const CharacterTables &tables);

str255 PStrTranslateWith(std::string_view text, const CharacterTable &table);
