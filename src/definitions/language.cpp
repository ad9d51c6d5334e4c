#include "definitions/language.h"

#include "core/needs.h"

#include <algorithm>

namespace {

Language language;

} // namespace

const Language &TheLanguage() { return language; }

void UseLanguage(Language next) {
  language = std::move(next);
  ResetSymbolTable();
}

str255 GetLangText(int number) {
  const auto text = std::lower_bound(language.texts.begin(), language.texts.end(), number,
                                     [](const LangText &text, int number) { return text.number < number; });
  return text != language.texts.end() && text->number == number ? str255(text->text) : str255();
}

std::string_view GetWindowDef(int windowClass) {
  return windowClass >= 0 && windowClass < Language::windowClasses ? language.windows[windowClass] : std::string_view();
}

// ---- descriptions -------------------------------------------------------------------------------------------

const RecordDesc &DescribeRecord(Register number) {
  return language.records[number > 0 && number <= LastRegister ? number : 0];
}

const std::vector<BlockDesc> &AllBlocks() { return language.blocks; }

const BlockDesc *FindBlockDesc(BlockNumber number) {
  for (const BlockDesc &block : language.blocks)
    if (block.number == number) return &block;
  return nullptr;
}

void DefineRecord(RecordDesc description) {
  language.symbols.define(UpcasePStr(description.variable), skConstant, description.number);
  ResetSymbolTable();
  language.records.at(description.number) = std::move(description);
}

void DefineBlock(BlockDesc description) {
  language.symbols.define(UpcasePStr(description.variable), skConstant, description.number);
  ResetSymbolTable();
  language.blocks.push_back(std::move(description));
}
