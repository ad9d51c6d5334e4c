// The characters of text files that other programs write.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// A line in UTF-8, in our own characters. Nothing when it is in others: it must have one that is ours. Beside that, "?"
// stands for those that we lack.
struct OwnLine {
  std::string text;
  bool lacksLetters = false;
};
std::optional<OwnLine> FromUtf8Line(std::string_view line);

// Whether the text is written with two bytes for each character, as "Unicode text" of spreadsheets is.
bool IsUtf16(std::string_view beginning);
