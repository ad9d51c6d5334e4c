#include "core/text.h"

#include "core/characters.h"
#include "core/m4val.h"

#include <functional>

CharacterTables characters;
void UseCharacters(const CharacterTables &tables) {
  characters = tables;
  desk::UseCharacterSet(tables.set);
}

// ---- building -------------------------------------------------------------------------------------------

void PStrAppendItem(str255 &list, std::string_view item, std::size_t capacity) {
  if (item.empty() || list.size() + !list.empty() + item.size() > capacity) return;
  if (!list.empty()) list += ',';
  list += item;
}

static std::string Filling(std::string_view text, char fill, std::size_t width) {
  return std::string(width > text.size() ? width - text.size() : 0, fill);
}
str255 PStrPadLeft(std::string_view text, char fill, std::size_t width) {
  return Filling(text, fill, width).append(text);
}
str255 PStrPadRight(std::string_view text, char fill, std::size_t width) {
  return std::string(text) + Filling(text, fill, width);
}

template <class Wanted> static str255 Keep(std::string_view text, Wanted wanted) {
  str255 kept;
  for (const char character : text)
    if (wanted(character)) kept += character;
  return kept;
}

str255 PStrDigitsOnly(std::string_view text) { return Keep(text, IsDigit); }
str255 PStrRemoveSpaces(std::string_view text) { return PStrRemoveChar(text, ' '); }
str255 PStrRemoveChar(std::string_view text, char unwanted) {
  return Keep(text, [unwanted](char character) { return character != unwanted; });
}
str255 PStrTrimRight(std::string_view text) { return text.substr(0, text.find_last_not_of(' ') + 1); }

str255 CLineToPStr(std::string_view text) {
  using namespace std::string_view_literals;
  return text.substr(0, std::min<std::size_t>(text.find_first_of("\0\n\v\r"sv), 254));
}

static std::uint8_t Look(const CharacterTable &table, char character) {
  return table[static_cast<unsigned char>(character)];
}

str255 PStrTranslateWith(std::string_view text, const CharacterTable &table) {
  str255 translated = text;
  for (std::size_t i = 0; i < translated.size(); i++) translated[i] = static_cast<char>(Look(table, translated[i]));
  return translated;
}
str255 UpcasePStr(std::string_view text) { return PStrTranslateWith(text, characters.capitals); }

PathParts SplitPathName(std::string_view path) {
  const std::size_t slash = path.find_last_of("/\\");
  if (slash == path.npos) return {path, {}};
  return {path.substr(slash + 1), path.substr(0, slash)};
}

// ---- comparing ------------------------------------------------------------------------------------------

static int Sign(int difference) { return (difference > 0) - (difference < 0); }

int PStrCompareBytes(std::string_view a, std::string_view b) { return Sign(a.compare(b)); }

int PStrCompare(std::string_view a, std::string_view b) {
  const std::size_t common = std::min(a.size(), b.size());
  for (std::size_t i = 0; i < common; i++)
    if (const int difference = Look(characters.order, a[i]) - Look(characters.order, b[i])) return Sign(difference);
  return (a.size() > b.size()) - (a.size() < b.size());
}

int PStrCompareN(std::size_t size, std::string_view a, std::string_view b) {
  const std::size_t length = size ? size - 1 : 0;
  return PStrCompare(a.substr(0, length), b.substr(0, length));
}

static bool SameLetter(char a, char b) { return Look(characters.capitals, a) == Look(characters.capitals, b); }
// A letter has the same capital as another character: `a` and `A` both have the capital `A`.
static bool IsLetter(char character) {
  return std::ranges::count(characters.capitals, Look(characters.capitals, character)) > 1;
}

int PStrFindNoCase(std::string_view text, std::string_view pattern) {
  const auto found = std::search(text.begin(), text.end(), pattern.begin(), pattern.end(), SameLetter);
  return found == text.end() && !pattern.empty() ? 0 : static_cast<int>(found - text.begin()) + 1;
}

// ---- reading texts piece by piece -------------------------------------------------------------------------

template <class Belongs> std::string_view TextReader::run(Belongs belongs) {
  const std::size_t begin = std::min<std::size_t>(position_ - 1, text_.size());
  std::size_t end = begin;
  while (end < text_.size() && belongs(text_[end])) end++;
  position_ += static_cast<int>(end - begin);
  return text_.substr(begin, end - begin);
}
static auto AnyOf(std::string_view set) {
  return [set](char character) { return set.find(character) != set.npos; };
}
static auto NoneOf(std::string_view set) {
  return [set](char character) { return set.find(character) == set.npos; };
}

void TextReader::skipSpaces() { run(AnyOf(" ")); }
std::string_view TextReader::token() {
  skipSpaces();
  return run(NoneOf(" ,:;"));
}
std::string_view TextReader::tokenSigned() {
  skipSpaces();
  return run(NoneOf(" ,:;+-"));
}
std::string_view TextReader::separators() { return run(AnyOf(",:;")); }
std::string_view TextReader::digits() { return run(IsDigit); }
std::string_view TextReader::nonDigits() { return run(std::not_fn(IsDigit)); }
std::string_view TextReader::operators() { return run(AnyOf("*+,-.:")); }
std::string_view TextReader::listItem() {
  run(AnyOf(",."));
  const std::string_view item = run(NoneOf(",."));
  run(AnyOf(",."));
  return item;
}
std::string_view TextReader::rest() {
  return run([](char) { return true; });
}
double TextReader::number() { return TextToReal(token()); }

TextRange SplitRange(std::string_view selection) {
  TextReader reader(selection);
  TextRange range;
  range.from = reader.token();
  reader.skipSpaces();
  const bool separated = !reader.separators().empty();
  range.to = reader.token();
  if (!separated && range.to.empty()) range.to = range.from;
  return range;
}

IntRange ParseIntRange(std::string_view selection) {
  constexpr IntRange none = {INT32_MAX, 0};
  const auto number = [](std::string_view digits) {
    std::int32_t read = digits.empty() ? -1 : INT32_MAX; // from_chars does not change `read` if the number is too large
    std::from_chars(digits.data(), digits.data() + digits.size(), read);
    return read;
  };
  TextReader reader(selection.substr(0, selection.find_last_not_of(' ') + 1));
  reader.skipSpaces();
  const std::int32_t from = number(reader.digits());
  const std::string_view between = reader.nonDigits();
  if (between.empty()) return {from, from};
  const std::int32_t to = number(reader.digits());
  // `5,7` and `5:7:9` are neither a number nor a range. They select nothing.
  if (between.find(',') != between.npos || !reader.rest().empty()) return none;
  // `100 to 200` is a range. But in `2o:25` a letter touches a number: this is a typing mistake, and selects nothing.
  const bool areTwo = from >= 0 && to >= 0 && !IsLetter(between.front()) && !IsLetter(between.back());
  return areTwo || std::ranges::all_of(between, AnyOf(" :;-/.")) ? IntRange{from, to} : none;
}

bool CodeInSelection(std::string_view code, std::string_view selection) {
  TextReader reader(selection);
  reader.operators();
  for (std::string_view from; !(from = reader.tokenSigned()).empty();) {
    std::string_view to = from;
    reader.skipSpaces();
    if (reader.operators() == ":") {
      to = reader.tokenSigned();
      reader.skipSpaces();
      reader.operators();
    }
    if (from <= code && code <= to) return true;
  }
  return false;
}
