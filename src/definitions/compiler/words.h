// Reads the lines of the files in language/ word by word.
#pragma once

#include "core/trimmed.h"

#include <charconv>
#include <optional>

// Takes the next word off the front of the text; empty at its end.
inline std::string_view TakeWord(std::string_view &text) {
  text = Trimmed(text);
  const std::string_view word = text.substr(0, text.find_first_of(" \t"));
  text = Trimmed(text.substr(word.size()));
  return word;
}

inline std::optional<int> WholeNumber(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

// Takes the next word off the text, but only if it is a number.
inline std::optional<int> TakeNumber(std::string_view &text) {
  std::string_view rest = text;
  const auto number = WholeNumber(TakeWord(rest));
  if (number) text = rest;
  return number;
}
