#include "definitions/language.h"

#include "core/needs.h"

#include <algorithm>

namespace {

Language language;
std::vector<std::int16_t> blockPlaces; // by block number: its place in language.blocks, -1 for none

void PlaceBlocks() {
  blockPlaces.clear();
  for (std::size_t i = 0; i < language.blocks.size(); i++) {
    const std::size_t number = std::max<std::size_t>(language.blocks[i].number, 0);
    if (number >= blockPlaces.size()) blockPlaces.resize(number + 1, -1);
    blockPlaces[number] = static_cast<std::int16_t>(i);
  }
}

// Also for the script that is running, which keeps the names of its own.
void DefineConstant(std::string_view name, int value) {
  for (SymbolTable *table : {&language.symbols, &Symbols()}) table->define(UpcasePStr(name), skConstant, value);
}

} // namespace

const Language &TheLanguage() { return language; }
Language &EditLanguage() { return language; }

void UseLanguage(Language next) {
  language = std::move(next);
  UseCharacters(language.characters);
  PlaceBlocks();
  ResetSymbolTable();
}

str255 GetLangText(int number) {
  const auto text = std::lower_bound(language.texts.begin(), language.texts.end(), number,
                                     [](const LangText &text, int number) { return text.number < number; });
  return text != language.texts.end() && text->number == number ? str255(text->text) : str255();
}

const WindowDesc &GetWindowDef(int windowClass) {
  static const WindowDesc undefined;
  return windowClass >= 0 && windowClass < Language::windowClasses ? language.windows[windowClass] : undefined;
}

bool IsSmallEdition() {
  constexpr int jobList = 9;
  return !language.texts.empty() && !GetWindowDef(jobList).defined();
}

// ---- descriptions -------------------------------------------------------------------------------------------

const RecordDesc &DescribeRecord(Register number) {
  return language.records[number > 0 && number <= LastRegister ? number : 0];
}

const std::vector<BlockDesc> &AllBlocks() { return language.blocks; }

const BlockDesc *FindBlockDesc(BlockNumber number) {
  const bool known = number > 0 && number < static_cast<int>(blockPlaces.size()) && blockPlaces[number] >= 0;
  return known ? &language.blocks[blockPlaces[number]] : nullptr;
}

void DefineRecord(RecordDesc description) {
  DefineConstant(description.variable, description.number);
  language.records.at(description.number) = std::move(description);
}

void DefineBlock(BlockDesc description) {
  DefineConstant(description.variable, description.number);
  std::erase_if(language.blocks, [&](const BlockDesc &block) { return block.number == description.number; });
  language.blocks.push_back(std::move(description));
  PlaceBlocks();
}
