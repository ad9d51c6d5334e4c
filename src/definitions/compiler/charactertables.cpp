/*
 * Works out the tables by which the single-byte characters of a language are capitalized, sorted,
 * exchanged with a Macintosh set and printed. ReadCharacters splits the source into statements,
 * picks those that are for the language and calls the Make functions in the order of their
 * dependence: capitals first, then plain letters, then the sorting order and the printer codes.
 * The character set has to be chosen before letters are looked up, as they are converted to it.
 * Letters that the set lacks are passed over when a table is filled.
 */
#include "definitions/compiler/charactertables.h"

#include "definitions/compiler/words.h"

#include <algorithm>
#include <cwctype>
#include <fstream>
#include <locale.h>

namespace {

constexpr char Lacking = '?'; // stands for letters that the character set does not have

// Where char is signed, letters from 128 on are negative and would index in front of a table.
std::uint8_t Code(char letter) { return static_cast<std::uint8_t>(letter); }

// The lines of characters.txt. They have the form `keyword names: content`.
class Source {
public:
  Source(const std::filesystem::path &path, Faults &faults) {
    std::ifstream file(path);
    std::string line;
    for (int number = 1; std::getline(file, line); number++) {
      // Without a semicolon, find gives npos, and the smaller value keeps the whole line.
      line.resize(std::min(line.find(';'), line.size()));
      if (Trimmed(line).empty()) continue;
      // A line that begins with a space continues the statement above it. That space also keeps
      // its first word apart from the last word before it.
      if (line.starts_with(' ') && !statements_.empty()) {
        statements_.back().content += line;
        continue;
      }
      const std::size_t colon = line.find(':');
      faults.at(path.string(), number);
      if (colon == line.npos)
        faults.add("a colon has to follow the names");
      else
        statements_.push_back({line.substr(0, colon), line.substr(colon + 1)});
    }
    // Faults that are found after reading concern the file as a whole and not its last line.
    faults.at(path.string(), 0);
  }

  // Joins the contents of all lines with this keyword that are for the language `name`. A line without names is for all
  // languages.
  std::string find(std::string_view keyword, std::string_view name) const {
    std::string found;
    for (const Statement &statement : statements_) {
      std::string_view names = statement.head;
      if (TakeWord(names) != keyword) continue;
      // The keyword is already taken off this copy of the head, so only the names are left.
      bool meant = names.empty();
      while (!meant && !names.empty()) meant = TakeWord(names) == name;
      // The space keeps the last word of one line apart from the first word of the next one.
      if (meant) found += statement.content + " ";
    }
    return found;
  }
  // Converts the letters from UTF-8 to the character set of the language, in which each is one byte.
  std::string findLetters(std::string_view keyword, std::string_view name) const {
    return desk::FromUtf8(find(keyword, name));
  }

private:
  struct Statement {
    std::string head, content;
  };
  std::vector<Statement> statements_;
};

CharacterTable MakeCapitals(desk::CharacterSet set) {
  static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  CharacterTable capitals;
  for (int c = 0; c < 256; c++) {
    const auto capital = static_cast<char16_t>(towupper_l(desk::UnicodeOf(set)[c], unicode));
    // A letter whose capital is not in the set stays its own capital, as ÿ does in a set without
    // Ÿ.
    capitals[c] = desk::FromUnicode(capital).value_or(c);
  }
  return capitals;
}

// Reads the plain letters of accented ones: `S ŚŞŠ` means that S is the plain letter of the three letters behind it.
// All other characters get 0. Small letters need no entry, as they follow from their capitals.
CharacterTable MakePlainLetters(std::string_view content, const CharacterTable &capitals) {
  CharacterTable plain{};
  while (!content.empty()) {
    const char letter = TakeWord(content)[0];
    for (const char accented : TakeWord(content))
      if (accented != Lacking) plain[Code(accented)] = Code(letter);
  }
  // Gives small accented letters their small plain letter. For ś, the capital Ś has the plain
  // letter S, code 83. The search begins at 84, behind S itself, and finds s at 115 as the next
  // character with the capital S. If there is none, the distance 256 becomes 0 in a byte.
  for (int c = 0; c < 256; c++) {
    const std::uint8_t capital = plain[capitals[c]];
    if (capitals[c] != c && capital)
      plain[c] = static_cast<std::uint8_t>(std::find(capitals.begin() + capital + 1, capitals.end(), capital) -
                                           capitals.begin());
  }
  return plain;
}

// Gives each character its rank in sorting; characters of equal rank count as the same letter.
// From 'A' on, rank 0 means not placed yet, so each later step fills only what the earlier ones
// left open.
CharacterTable MakeOrder(std::string_view content, const CharacterTable &plain, const CharacterTable &capitals) {
  constexpr int firstLetter = 'A';
  CharacterTable order{};
  std::uint8_t next = 0;
  for (int c = 0; c < firstLetter; c++) order[c] = next++;

  // Each word is a group of letters with one rank: `A BC D` gives A 65, B and C 66, and D 67.
  while (!content.empty()) {
    const std::string_view equal = TakeWord(content);
    for (const char letter : equal)
      if (letter != Lacking) order[Code(letter)] = next;
    next++;
  }

  // Characters without case are their own capitals too. Only a real capital is also the capital of
  // another character.
  const auto isCapital = [&](int c) { return capitals[c] == c && std::ranges::count(capitals, c) > 1; };
  const auto place = [&](auto wanted, auto weight) {
    for (int c = firstLetter; c < 256; c++)
      if (!order[c] && wanted(c)) order[c] = weight(c);
  };
  const auto following = [&](int) { return next++; };
  // Accented capitals share the rank of their plain letter. If that has no rank yet, they stay at
  // 0 and get their own in the next step.
  place([&](int c) { return plain[c] && capitals[c] == c; }, [&](int c) { return order[capitals[plain[c]]]; });
  place(isCapital, following);
  // Small letters come after all capitals are placed, because they copy the rank of their capital.
  place([&](int c) { return capitals[c] != c; }, [&](int c) { return order[capitals[c]]; });
  place([](int) { return true; }, following);
  return order;
}

// For each Macintosh character from 128 on, `content` has its hexadecimal code in the language's own character set.
CharacterTable MakeMacintosh(std::string_view content, Faults &faults) {
  CharacterTable table = CharacterTables().fromForeign;
  // The caller inverts this table. With 128 different codes from 128 on, each of these codes has
  // exactly one Macintosh character.
  std::array<bool, 256> used{};
  int c = 128;
  for (; c < 256 && !content.empty(); c++) {
    const std::string_view word = TakeWord(content);
    std::from_chars(word.data(), word.data() + word.size(), table[c], 16);
    if (table[c] < 128 || used[table[c]]) break;
    used[table[c]] = true;
  }
  // Catches too few codes, a stop at a wrong or repeated one, and words that are left over.
  if (c < 256 || !content.empty()) faults.add("a Macintosh set needs the codes 80 to FF, each of them once");
  return table;
}

CharacterTable MakePrinterCodes(std::string_view content, const CharacterTable &plain) {
  CharacterTable table = CharacterTables().linePrinter;
  // From here on, 0 marks a character that has no printer code yet.
  std::fill(table.begin() + 128, table.end(), 0);
  while (!content.empty()) {
    const std::string_view letters = TakeWord(content), word = TakeWord(content);
    // The code is a number or a character, which stands for its own entry in the table. A single
    // digit is therefore read as a number.
    const std::uint8_t code =
        static_cast<std::uint8_t>(WholeNumber(word).value_or(word.empty() ? 0 : table[Code(word[0])]));
    // In a range such as `x-z 200`, x gets 200, y 201 and z 202.
    if (letters.size() == 3 && letters[1] == '-') {
      for (int c = Code(letters[0]); letters[0] != Lacking && c <= Code(letters[2]); c++)
        table[c] = static_cast<std::uint8_t>(code + c - Code(letters[0]));
    } else {
      for (const char letter : letters)
        if (letter != Lacking) table[Code(letter)] = code;
    }
  }
  // Letters without a code of their own print as their plain letter, or as a space if they have
  // none.
  for (int c = 128; c < 256; c++)
    if (!table[c]) table[c] = plain[c] ? table[plain[c]] : ' ';
  return table;
}

CharacterTable MakeAccents(std::string_view content) {
  CharacterTable table = CharacterTables().linePrinterAccents;
  while (!content.empty()) {
    const char accent = TakeWord(content)[0];
    for (const char letter : TakeWord(content))
      if (letter != Lacking) table[Code(letter)] = Code(accent);
  }
  return table;
}

} // namespace

std::optional<LanguageCharacters> ReadCharacters(const std::filesystem::path &path, std::string_view language,
                                                 Faults &faults) {
  const Source source(path, faults);
  const std::string description = source.find("language", language);
  std::string_view rest = description;
  // Declarators are evaluated from left to right, so the words are taken in the order in which
  // they are written here.
  const auto number = TakeNumber(rest), set = TakeNumber(rest);
  const std::string_view macintosh = TakeWord(rest), order = TakeWord(rest);
  if (!number || !set || order.empty()) {
    faults.add("no characters for the language " + std::string(language));
    return {};
  }

  CharacterTables tables;
  tables.set = static_cast<desk::CharacterSet>(*set);
  desk::UseCharacterSet(tables.set);
  tables.capitals = MakeCapitals(tables.set);
  const CharacterTable plain = MakePlainLetters(source.findLetters("plain", language), tables.capitals);
  tables.order = MakeOrder(source.findLetters("order", order), plain, tables.capitals);
  // The codes are plain hexadecimal digits, so they need no conversion to the character set.
  tables.fromForeign = MakeMacintosh(source.find("macintosh", macintosh), faults);
  for (int c = 0; c < 256; c++) tables.toForeign[tables.fromForeign[c]] = static_cast<std::uint8_t>(c);
  // Goes from the foreign code to the own one, takes the capital there and goes back.
  for (int c = 0; c < 256; c++) tables.foreignCapitals[c] = tables.toForeign[tables.capitals[tables.fromForeign[c]]];
  tables.linePrinter = MakePrinterCodes(source.findLetters("printer", language), plain);
  tables.linePrinterAccents = MakeAccents(source.findLetters("accents", language));
  UseCharacters(tables);
  return LanguageCharacters{*number, tables};
}
