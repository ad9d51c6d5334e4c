// Character sets of text files that other programs write: UTF-8 and UTF-16.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Converts a line from UTF-8 to the program's character set. Letters that this set lacks become "?", and `lacksLetters`
// is set. Returns nothing if the line does not seem to be UTF-8.
struct OwnLine {
  std::string text;
  bool lacksLetters = false;
};
std::optional<OwnLine> FromUtf8Line(std::string_view line);

// Whether the text is written with two bytes for each character, as "Unicode text" of spreadsheets is.
bool IsUtf16(std::string_view beginning);
