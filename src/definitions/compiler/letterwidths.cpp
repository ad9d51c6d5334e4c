#include "definitions/compiler/letterwidths.h"

namespace {

// The widths of the characters from blank to ~, in tenths of a pixel, in the program's bold face at 12 pixels.
// clang-format off
constexpr unsigned char Widths[] = {
     31,  33,  52,  78,  68, 103,  89,  29,  38,  38,  66,  68,  32,  39,  33,  47,
     68,  68,  68,  68,  68,  68,  68,  68,  68,  68,  33,  33,  68,  68,  68,  54,
    108,  79,  79,  76,  88,  67,  64,  87,  90,  37,  36,  77,  65, 111,  94,  94,
     74,  94,  77,  66,  68,  89,  74, 113,  74,  71,  69,  40,  47,  40,  64,  51,
     71,  70,  75,  59,  75,  69,  43,  67,  76,  33,  33,  69,  33, 115,  76,  73,
     75,  75,  52,  58,  47,  76,  64,  98,  66,  64,  57,  46,  66,  44,  68,
};
// clang-format on
constexpr int otherLetter = 80;

constexpr bool GoesOn(char byte) { return (byte & 0xC0) == 0x80; } // a further byte of the same UTF-8 letter

} // namespace

int TextWidth(std::string_view text) {
  int width = 0;
  for (const char byte : text)
    if (!GoesOn(byte)) width += byte >= ' ' && byte <= '~' ? Widths[byte - ' '] : otherLetter;
  return (width + 9) / 10;
}
