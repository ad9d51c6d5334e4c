#include "definitions/symbols.h"

#include "core/text.h"
#include "definitions/language.h"

namespace {

std::uint8_t Hash(std::string_view name) {
  std::uint8_t sum = 0;
  for (const char c : name) sum += static_cast<std::uint8_t>(c);
  return sum;
}

SymbolTable working;

} // namespace

std::string_view SymbolTable::nameOf(int symbol) const {
  if (symbol < 0 || symbol >= static_cast<int>(entries.size())) return {};
  return names.c_str() + entries[symbol].name;
}

int SymbolTable::find(std::string_view capitals) const {
  int symbol = heads[Hash(capitals)];
  while (symbol >= 0 && nameOf(symbol) != capitals) symbol = entries[symbol].next;
  return symbol;
}

int SymbolTable::findOrAdd(std::string_view capitals) {
  if (const int symbol = find(capitals); symbol >= 0) return symbol;
  if (entries.size() >= largestCount || names.size() + capitals.size() + 1 > largestNames) return -1;

  const auto symbol = static_cast<std::int16_t>(entries.size());
  entries.push_back({.name = static_cast<std::uint16_t>(names.size())});
  names.append(capitals).push_back('\0');

  std::int16_t *link = &heads[Hash(capitals)]; // appends the name to the chain of names with the same hash
  while (*link >= 0) link = &entries[*link].next;
  *link = symbol;
  return symbol;
}

bool SymbolTable::define(std::string_view capitals, SymbolKind kind, int value) {
  const int symbol = findOrAdd(capitals);
  if (symbol < 0) return false;
  entries[symbol].kind = kind;
  entries[symbol].value = static_cast<std::int16_t>(value);
  return true;
}

SymbolTable &Symbols() { return working; }
void ResetSymbolTable() { working = TheLanguage().symbols; }

std::int16_t SymbolValue(std::string_view name) {
  const int symbol = working.find(UpcasePStr(name));
  return symbol < 0 ? -1 : working.entries[symbol].value;
}

std::string_view FindClassName(int value) {
  for (std::size_t i = 0; i < working.entries.size(); i++) {
    if (working.entries[i].kind != skConstant || working.entries[i].value != value) continue;
    const std::string_view name = working.nameOf(static_cast<int>(i));
    if (name.size() > 5 && name.ends_with("CLASS")) return name;
  }
  return {};
}
