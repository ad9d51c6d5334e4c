// The character tables of the language. Texts inside the program are bytes of one character set, so everything that
// depends on that set is a table of 256 bytes, looked up with the character. The language file contains these tables;
// until it is loaded, and in programs without one, they cover only ASCII.
#pragma once

#include "core/text.h"
#include "desk/charset.h"

using CharacterTable = std::array<std::uint8_t, 256>;

struct CharacterTables {
  desk::CharacterSet set = desk::CharacterSet::western; // maps the characters to Unicode
  // fromForeign converts texts from the language's Macintosh character set, toForeign into it. Databases, clients and
  // text files may use that set.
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

extern CharacterTables characters;                 // the tables in use
void UseCharacters(const CharacterTables &tables); // also sets the character set that the desktop converts from

str255 PStrTranslateWith(std::string_view text, const CharacterTable &table);
