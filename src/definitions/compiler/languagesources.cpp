/*
 * Builds a complete Language in the constructor, in an order that later steps depend on.
 * Characters come first, as they set how texts are converted. Registers and blocks then define the
 * constants that lists refer to, and translations are read before the texts they replace. Windows
 * are read before the lists that name them, but laid out after.
 */
#include "definitions/compiler/languagesources.h"

#include "definitions/compiler/charactertables.h"
#include "definitions/compiler/listreader.h"
#include "definitions/compiler/vocabulary.h"
#include "definitions/compiler/windowlayout.h"

LanguageSources::LanguageSources(const std::filesystem::path &folder, std::string_view code, Faults &faults)
    : descriptions(folder, faults) {
  if (const auto letters = ReadCharacters(folder / "characters.txt", code, faults))
    language.characters = letters->tables;
  language.symbols = VocabularyTable();

  LanguageBuilder builder(language, faults);
  faults.at((folder / "registers").string(), 0);
  takeDescriptions(builder);
  // Taken before any text is read, so mistakes in texts do not keep the windows from being
  // checked.
  const bool isDescribed = faults.list().empty();
  builder.isTranslated = code != "ENG";
  if (const auto translations = folder / "translations" / (std::string(code) + ".txt");
      std::filesystem::exists(translations))
    ReadTranslations(translations, builder, faults);
  messages = ReadTexts(folder, "messages", builder, faults);
  texts = ReadTexts(folder, "texts", builder, faults);
  builder.tellTakenNumbers();
  values = ReadTexts(folder, "values", builder, faults);
  // If registers have mistakes, the windows that show their fields would only report them again.
  if (!isDescribed) return;
  WindowSources described(folder, faults);
  lists = ReadLists(folder, builder, described.windows, faults);
  LayOutWindows(described, builder, faults);
  builder.tellUnusedTranslations();
  windows = std::move(described.windows);
}

void LanguageSources::takeDescriptions(LanguageBuilder &builder) {
  for (const RecordDesc &record : descriptions.builder.records) {
    builder.constant(record.variable, record.number);
    // A record outside 1 to LastRegister still gives scripts its constant, but gets no place in
    // the table.
    if (record.number > 0 && record.number <= LastRegister) language.records[record.number] = record;
  }
  for (const BlockDesc &block : descriptions.builder.blocks) builder.constant(block.variable, block.number);
  language.blocks = descriptions.builder.blocks;
}
