#include "definitions/valuelists.h"

#include "core/m4val.h"

namespace {

// The lists of registers and of modules, which name their entries themselves.
const std::vector<NamedEntry> *NamedList(int list) {
  if (list == RegisterNames) return &TheLanguage().registers;
  if (list == ModuleNames) return &TheLanguage().modules;
  return nullptr;
}

int Count(int list) {
  if (const auto *named = NamedList(list)) return static_cast<int>(named->size());
  const ValueList *values = FindValueList(list);
  return values ? static_cast<int>(values->values.size()) : 0;
}

} // namespace

const ValueList *FindValueList(int list) {
  for (const ValueList &candidate : TheLanguage().valueLists)
    if (candidate.number == list) return &candidate;
  return nullptr;
}

ValueText ValueListAt(int list, int index) {
  if (index < 0 || index >= Count(list)) return {};
  if (const auto *named = NamedList(list)) return {(*named)[index].number, index, (*named)[index].name};
  const ValueList::Value &value = FindValueList(list)->values[index];
  return {value.code, index, GetLangText(value.text)};
}

ValueText ValueListText(int list, int code) {
  const auto wanted = static_cast<std::int16_t>(code);
  for (int i = 0; i < Count(list); i++)
    if (const ValueText value = ValueListAt(list, i); value.code == wanted) return value;
  return {wanted, 0, IntToText(wanted)};
}

ValueText ValueListCode(int list, std::string_view text) {
  for (int i = 0; i < Count(list); i++)
    if (const ValueText value = ValueListAt(list, i); PStrCompare(value.text, text) == 0) return value;
  return {static_cast<std::int16_t>(TextToInt(text)), 0, str255(text)};
}
