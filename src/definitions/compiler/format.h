// Puts values into a text: Format("key {} names {}", "Name", "Code") returns "key Name names Code".
#pragma once

#include <string>
#include <string_view>
#include <type_traits>

namespace format_parts {
inline std::string Part(std::string_view text) { return std::string(text); }
template <class Number>
requires std::is_arithmetic_v<Number> std::string Part(Number number) { return std::to_string(number); }
} // namespace format_parts

template <class... Parts> std::string Format(std::string_view pattern, const Parts &...parts) {
  std::string text;
  const auto fill = [&](const std::string &part) {
    const auto gap = pattern.find("{}");
    text.append(pattern.substr(0, gap)).append(part);
    pattern.remove_prefix(gap == pattern.npos ? pattern.size() : gap + 2);
  };
  (fill(format_parts::Part(parts)), ...);
  return text.append(pattern);
}
