// Removes blanks, tabs and line ends at both ends of a text.
#pragma once

#include <algorithm>
#include <string_view>

constexpr std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view unseen = " \t\r\n";
  text.remove_prefix(std::min(text.find_first_not_of(unseen), text.size()));
  return text.substr(0, text.find_last_not_of(unseen) + 1);
}
