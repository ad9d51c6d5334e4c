#include "definitions/language.h"

#include "core/needs.h"

#include <algorithm>

namespace {

Language language;
std::vector<std::int16_t> blockPlaces; // for each block number, its index in language.blocks, -1 for none

void PlaceBlocks() {
  blockPlaces.clear();
  for (std::size_t i = 0; i < language.blocks.size(); i++) {
    const std::size_t number = std::max<std::size_t>(language.blocks[i].number, 0);
    if (number >= blockPlaces.size()) blockPlaces.resize(number + 1, -1);
    blockPlaces[number] = static_cast<std::int16_t>(i);
  }
}

std::vector<Gap> GapsBetween(const std::vector<FieldDesc> &fields, int kind, std::int32_t size) {
  std::vector<Gap> taken, gaps;
  for (const FieldDesc &field : fields)
    if (field.kind == kind) taken.push_back({field.offset, field.offset + field.storage()});
  // The fields are not sorted by position: a new one may lie between older ones.
  std::ranges::sort(taken, {}, &Gap::begin);
  std::int32_t end = 0; // the end of the fields that were looked at so far
  for (const auto &[from, to] : taken) {
    if (from == to) continue; // takes no bytes: a second name for another field
    if (from > end) gaps.push_back({end, from});
    end = std::max(end, to);
  }
  if (end > 0 && end < size) gaps.push_back({end, size});
  return gaps;
}

void FindGaps(auto &description) { // a RecordDesc or BlockDesc
  description.gaps = GapsBetween(description.fields, 1, description.size);
  if (!description.rows) return;
  RowDesc &rows = *description.rows;
  rows.gaps.clear();
  for (int kind = 1; kind <= rows.kinds; kind++) rows.gaps.push_back(GapsBetween(rows.fields, kind, rows.size));
}

// Defines the constant in the symbol table of the loaded language file, and in the copy of it that scripts work with
// (symbols.h).
void DefineConstant(std::string_view name, int value) {
  for (SymbolTable *table : {&language.symbols, &Symbols()}) table->define(UpcasePStr(name), skConstant, value);
}

} // namespace

const Language &TheLanguage() { return language; }
Language &EditLanguage() { return language; }

void UseLanguage(Language next) {
  language = std::move(next);
  for (RecordDesc &record : language.records) FindGaps(record);
  for (BlockDesc &block : language.blocks) FindGaps(block);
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
  FindGaps(description);
  DefineConstant(description.variable, description.number);
  language.records.at(description.number) = std::move(description);
}

void DefineBlock(BlockDesc description) {
  FindGaps(description);
  DefineConstant(description.variable, description.number);
  std::erase_if(language.blocks, [&](const BlockDesc &block) { return block.number == description.number; });
  language.blocks.push_back(std::move(description));
  PlaceBlocks();
}
