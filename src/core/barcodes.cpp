#include "core/barcodes.h"

#include <algorithm>

namespace {

// Code 39: each character has nine bars and spaces, three of them wide. A narrow space follows.
std::string Code39(char character) {
  constexpr std::string_view characters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. *$/+%";
  constexpr std::string_view widths[] = {
      "111331311", "311311113", "113311113", "313311111", "111331113", "311331111", "113331111", "111311313",
      "311311311", "113311311", "311113113", "113113113", "313113111", "111133113", "311133111", "113133111",
      "111113313", "311113311", "113113311", "111133311", "311111133", "113111133", "313111131", "111131133",
      "311131131", "113131131", "111111333", "311111331", "113111331", "111131331", "331111113", "133111113",
      "333111111", "131131113", "331131111", "133131111", "131111313", "331111311", "133111311", "131131311",
      "131313111", "131311131", "131113131", "111313131"};
  const std::size_t place = characters.find(character);
  return place == characters.npos ? "" : std::string(widths[place]) + '1';
}

// Returns the bars for a character of the EAN-13 font. The font has three characters for each digit, as EAN-13 has
// three patterns for it.
std::string Ean13(char character) {
  constexpr std::string_view digits[] = {"3211", "2221", "2122", "1411", "1132",
                                         "1231", "1114", "1312", "1213", "3112"};
  if (character == '.') return "111";   // the bars at both ends
  if (character == '-') return "11111"; // the bars in the middle
  // The font has three characters for each digit: for 0, they are "0", "@" and "a", for 1, they are "1", "A" and "b".
  for (const char zero : {'0', '@', 'a'}) {
    if (character < zero || character > zero + 9) continue;
    std::string widths(digits[character - zero]);
    if (zero == '@') std::ranges::reverse(widths);
    return widths;
  }
  return {};
}

// Code 128 numbers its symbols. In the bar-code font, the characters "!" to "~" are the symbols 1 to 94. The text
// `from95` below lists the characters for the symbols from 95 on.
std::string Code128(char character) {
  constexpr int widths[] = {
      212222, 222122, 222221, 121223, 121322, 131222, 122213, 122312, 132212, 221213, 221312, 231212, 112232, 122132,
      122231, 113222, 123122, 123221, 223211, 221132, 221231, 213212, 223112, 312131, 311222, 321122, 321221, 312212,
      322112, 322211, 212123, 212321, 232121, 111323, 131123, 131321, 112313, 132113, 132311, 211313, 231113, 231311,
      112133, 112331, 132131, 113123, 113321, 133121, 313121, 211331, 231131, 213113, 213311, 213131, 311123, 311321,
      331121, 312113, 312311, 332111, 314111, 221411, 431111, 111224, 111422, 121124, 121421, 141122, 141221, 112214,
      112412, 122114, 122411, 142112, 142211, 241211, 221114, 413111, 241112, 134111, 111242, 121142, 121241, 114212,
      124112, 124211, 411212, 421112, 421211, 212141, 214121, 412121, 111143, 111341, 131141, 114113, 114311, 411113,
      411311, 113141, 114131, 311141, 411131, 211412, 211214, 211232, 233111, 2};
  constexpr std::string_view from95 = "\xA6\xAB\xB8\xC8\x92\x94\xFD\xB7\xC1\xCD\xCE\xCB\xF7";
  if (character == '\x91') return std::to_string(widths[0]);
  if (character > ' ' && character <= '~') return std::to_string(widths[character - ' ']);
  const std::size_t place = from95.find(character);
  return place == from95.npos ? "" : std::to_string(widths[95 + place]);
}

using Font = std::string (*)(char character);
Font FontOf(std::string_view face) {
  return face == "Code 39" ? Code39 : face == "EAN-13" ? Ean13 : face == "Code 128" ? Code128 : nullptr;
}

} // namespace

bool IsBarCodeFace(std::string_view face) { return FontOf(face) != nullptr; }

std::string BarWidths(std::string_view face, std::string_view text) {
  const Font font = FontOf(face);
  if (!font) return {};
  std::string all;
  for (const char character : text) {
    const std::string widths = font(character);
    if (widths.empty()) return {};
    all += widths;
  }
  return all;
}
