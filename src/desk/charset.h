// Converts texts to Unicode and back. Inside the program, a text consists of bytes in one Windows character set, which
// the language file names.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

namespace desk {

enum class CharacterSet { western = 1252, centralEuropean = 1250, cyrillic = 1251, baltic = 1257, kazakh = 1048 };

// The Unicode character of each of the 256 codes; no two codes have the same one.
const std::array<char16_t, 256> &UnicodeOf(CharacterSet);

void UseCharacterSet(CharacterSet); // until the first call: western
CharacterSet UsedCharacterSet();

std::u16string ToUnicode(std::string_view bytes);
std::string ToUtf8(std::string_view bytes);

// Returns the code of a character, or nothing if the character set does not have it.
std::optional<unsigned char> FromUnicode(char16_t character);
constexpr char lackingLetter = '\x1A';             // in texts from the clipboard: a letter that the character set lacks
std::string FromUnicode(std::u16string_view text); // gives "?" for what the character set lacks
std::string FromUtf8(std::string_view text);

} // namespace desk
