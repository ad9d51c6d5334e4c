#include "definitions/valuelists.h"

#include "core/m4val.h"
#include "core/trimmed.h"

#include <span>

namespace {

// The choices of a value list, or of the list of all registers or modules (RegisterNames, ModuleNames).
class Choices {
public:
  explicit Choices(int list) {
    if (list == RegisterNames)
      named_ = TheLanguage().registers;
    else if (list == ModuleNames)
      named_ = TheLanguage().modules;
    else if (const ValueList *found = FindValueList(list))
      values_ = found->values;
  }
  int size() const { return static_cast<int>(named_.size() + values_.size()); }
  std::int16_t code(int index) const { return named_.empty() ? values_[index].code : named_[index].number; }
  str255 text(int index) const {
    return named_.empty() ? GetLangText(values_[index].text) : str255(named_[index].name);
  }

private:
  std::span<const NamedEntry> named_;
  std::span<const ValueList::Value> values_;
};

} // namespace

const ValueList *FindValueList(int list) {
  for (const ValueList &candidate : TheLanguage().valueLists)
    if (candidate.number == list) return &candidate;
  return nullptr;
}

ValueText ValueListAt(int list, int index) {
  const Choices choices(list);
  if (index < 0 || index >= choices.size()) return {};
  return {choices.code(index), index, choices.text(index)};
}

ValueText ValueListText(int list, int code) {
  const auto wanted = static_cast<std::int16_t>(code);
  const Choices choices(list);
  for (int i = 0; i < choices.size(); i++)
    if (choices.code(i) == wanted) return {wanted, i, choices.text(i)};
  return {wanted, 0, IntToText(wanted)};
}

ValueText ValueListCode(int list, std::string_view text) {
  const Choices choices(list);
  text = Trimmed(text);
  for (int i = 0; i < choices.size(); i++)
    if (const str255 name = choices.text(i); PStrCompare(name, text) == 0) return {choices.code(i), i, name};
  return {static_cast<std::int16_t>(TextToInt(text)), 0, str255(text)};
}
