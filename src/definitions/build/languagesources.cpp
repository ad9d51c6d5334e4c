#include "definitions/build/languagesources.h"

#include "definitions/build/charactertables.h"
#include "definitions/build/listreader.h"
#include "definitions/build/vocabulary.h"

namespace {

// What scripts call the values of arguments, besides the types of fields.
constexpr std::pair<std::string_view, int> ArgumentNames[] = {
    {"ffNone", 0},
    {"ffConvCode", 16}, // flags of a field
    {"kaNone", 0},
    {"kaAuto", 1}, // numbering by the main key
    {"ekNever", int(Editable::never)},
    {"ekNew", int(Editable::newOnly)},
    {"ekAlways", int(Editable::always)},
    {"alLeft", 0},
    {"alRight", 1},
    {"plChild", 0},
    {"plModal", 1},
    {"plOwned", 2},
    {"wtPlain", wtPlain},
    {"wtList", wtList},
    {"wtPick", wtPick},
    {"wtRecord", wtRecord},
    {"wtReport", wtReport},
    {"wtBar", wtBar},
    {"wtReportSpec", wtReportSpec},
    {"wtExportSpec", wtExportSpec},
    {"wtBlock", wtBlock},
    {"wtBlockRows", wtBlockRows},
    {"wtMaintSpec", wtMaintSpec},
    {"wtForm", wtForm},
};

} // namespace

LanguageSources::LanguageSources(const std::filesystem::path &folder, std::string_view code, Faults &faults)
    : descriptions(folder, faults) {
  if (const auto letters = ReadCharacters(folder / "characters.txt", code, faults))
    language.characters = letters->tables;
  language.symbols = VocabularyTable();

  LanguageBuilder builder(language, faults);
  faults.at((folder / "registers").string(), 0);
  for (const FieldTypeWord &type : FieldTypeWords) builder.constant("ft" + std::string(type.word), type.type);
  for (const auto &[name, value] : ArgumentNames) builder.constant(name, value);
  takeDescriptions(builder);
  messages = ReadTexts(folder, "messages", builder, faults);
  texts = ReadTexts(folder, "texts", builder, faults);
  values = ReadTexts(folder, "values", builder, faults);
  ReadLists(folder, builder, faults);
}

void LanguageSources::takeDescriptions(LanguageBuilder &builder) {
  for (const RecordDesc &record : descriptions.builder.records) {
    builder.constant(record.variable, record.number);
    if (record.number > 0 && record.number <= LastRegister) language.records[record.number] = record;
  }
  for (const BlockDesc &block : descriptions.builder.blocks) builder.constant(block.variable, block.number);
  language.blocks = descriptions.builder.blocks;
}
