#include "exchange/text/characters.h"

#include "desk/charset.h"

#include <algorithm>

namespace {

// Signs in numbers that the program's character set lacks: narrow spaces between thousands, and the long minus. Each is
// replaced by the second sign of its pair.
constexpr std::pair<std::string_view, std::string_view> signsOfNumbers[] = {
    {"\xE2\x80\xAF", "\xC2\xA0"}, {"\xE2\x80\x89", "\xC2\xA0"}, {"\xE2\x88\x92", "-"}};

bool IsHigh(char character) { return character & 0x80; }

// A quick test: in UTF-8 a byte above 0x7F is followed by one of 0x80 to 0xBF, in other encodings hardly ever.
bool MayBeUtf8(std::string_view line) {
  const auto first = std::ranges::find_if(line, IsHigh);
  return first != line.end() && first + 1 != line.end() && (first[1] & 0xC0) == 0x80;
}

// The number of bytes of the first character in UTF-8; 0 if the text does not begin with a valid one.
std::size_t LengthInUtf8(std::string_view text) {
  const auto first = static_cast<unsigned char>(text[0]);
  if (first < 0x80) return 1;
  const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC2 ? 2 : 0;
  if (length == 0 || length > text.size()) return 0;
  const auto continues = [](char character) { return (character & 0xC0) == 0x80; };
  return std::ranges::all_of(text.substr(1, length - 1), continues) ? length : 0;
}

} // namespace

std::optional<OwnLine> FromUtf8Line(std::string_view line) {
  if (!MayBeUtf8(line)) return {};
  std::string plain(line);
  for (const auto &[sign, ours] : signsOfNumbers)
    for (std::size_t at = 0; (at = plain.find(sign, at)) != plain.npos;) plain.replace(at, sign.size(), ours);
  OwnLine own{desk::FromUtf8(plain)};
  if (desk::ToUtf8(own.text) == plain) return own;

  bool hasOurs = false;
  for (std::string_view rest = plain; !rest.empty();) {
    const std::size_t length = LengthInUtf8(rest);
    if (length == 0) return {};
    const bool isOurs = desk::FromUtf8(rest.substr(0, length)) != "?";
    hasOurs |= length > 1 && isOurs;
    own.lacksLetters |= length > 1 && !isOurs;
    rest.remove_prefix(length);
  }
  return hasOurs ? std::optional(std::move(own)) : std::nullopt;
}

bool IsUtf16(std::string_view beginning) {
  return beginning.starts_with("\xFF\xFE") || beginning.starts_with("\xFE\xFF") ||
         (beginning.size() > 1 && (beginning[0] == 0) != (beginning[1] == 0));
}
