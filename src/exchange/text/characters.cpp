#include "exchange/text/characters.h"

#include "desk/charset.h"

#include <algorithm>

namespace {

// Signs in numbers that our own characters lack: narrow blanks between thousands, and the long minus.
constexpr std::pair<std::string_view, std::string_view> signsOfNumbers[] = {
    {"\xE2\x80\xAF", "\xC2\xA0"}, {"\xE2\x80\x89", "\xC2\xA0"}, {"\xE2\x88\x92", "-"}};

bool IsHigh(char character) { return character & 0x80; }

// A high character is followed by one of 0x80 to 0xBF in UTF-8, and hardly ever otherwise.
bool MayBeUtf8(std::string_view line) {
  const auto first = std::ranges::find_if(line, IsHigh);
  return first != line.end() && first + 1 != line.end() && (first[1] & 0xC0) == 0x80;
}

} // namespace

std::optional<std::string> FromUtf8Line(std::string_view line) {
  if (!MayBeUtf8(line)) return {};
  std::string plain(line);
  for (const auto &[sign, ours] : signsOfNumbers)
    for (std::size_t at = 0; (at = plain.find(sign, at)) != plain.npos;) plain.replace(at, sign.size(), ours);
  std::string text = desk::FromUtf8(plain);
  return desk::ToUtf8(text) == plain ? std::optional(std::move(text)) : std::nullopt;
}

bool IsUtf16(std::string_view beginning) {
  return beginning.starts_with("\xFF\xFE") || beginning.starts_with("\xFE\xFF") ||
         (beginning.size() > 1 && (beginning[0] == 0) != (beginning[1] == 0));
}
