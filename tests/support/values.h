// Amounts and dates as tests write them: "12.50"_m, D(2005, 3, 31). A failing test shows them in the same way.
#pragma once

#include "core/date.h"
#include "core/m4val.h"

#include <ostream>

inline m4val operator""_m(const char *text, std::size_t size) { return m4val(std::string_view(text, size)); }
inline const m4val Blank = m4val::blank();

inline tLongDate D(int year, int month, int day) {
  return {static_cast<std::int16_t>(day), static_cast<std::int16_t>(month), static_cast<std::int16_t>(year)};
}

inline void PrintTo(const m4val &value, std::ostream *out) {
  *out << (value.isBlank() ? "blank" : M4ValToText(value, 7).str());
}
inline void PrintTo(const tLongDate &date, std::ostream *out) {
  *out << date.year << '-' << date.month << '-' << date.day;
}
template <std::size_t N> void PrintTo(const Str<N> &text, std::ostream *out) { *out << '"' << text.view() << '"'; }
