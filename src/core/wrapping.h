// Breaks texts that are too long for a line.
#pragma once

#include "core/text.h"

// Removes as many words from the beginning of `text` as fit in a line, and returns them. Breaks a word, with a hyphen,
// only if it is longer than a line.
template <class Fits> str255 TakeLine(str255 &text, Fits fits) {
  if (text.size() < 3 || fits(text.view())) return std::exchange(text, {});
  const std::string all = text.str();
  for (std::size_t blank = all.size(); (blank = all.rfind(' ', blank - 1)) != all.npos && blank > 0;) {
    if (!fits(all.substr(0, blank))) continue;
    text = all.substr(blank + 1);
    return all.substr(0, blank);
  }
  std::size_t length = all.size() - 1;
  while (length > 2 && !fits(all.substr(0, length) + "-")) length--;
  text = all.substr(length);
  return all.substr(0, length) + "-";
}
