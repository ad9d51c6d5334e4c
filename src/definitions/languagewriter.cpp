#include "definitions/languagewriter.h"

#include "definitions/languagefile.h"
#include "definitions/windowformat.h"

namespace {

using Sections = std::array<LanguageOutput, SectionCount>;

template <class Entry> void WriteList(LanguageOutput &to, std::vector<Entry> &list) {
  for (Entry &entry : list) to.entry(entry);
}

void WriteMenus(LanguageOutput &to, std::vector<MenuEntry> &menus) {
  for (MenuEntry &menu : menus) {
    to.entry(menu);
    WriteList(to, menu.items);
  }
  MenuEntry end;
  to.entry(end);
}

void WriteTexts(Sections &sections, const std::vector<LangText> &texts) {
  for (const LangText &text : texts) {
    sections[secTextNumbers].numbers(text.number);
    sections[secTextOffsets].numbers(static_cast<std::uint32_t>(sections[secTexts].bytes.size()));
    sections[secTexts].text(text.text);
  }
}

std::int32_t EndOf(const LanguageOutput &section) { return static_cast<std::int32_t>(section.bytes.size()); }

// Writes which fields the rows of a register or settings block have. Returns the position of this description in its
// section of the language file, or -1 if there are no rows.
std::int32_t WriteRows(LanguageOutput &to, std::optional<RowDesc> &rows) {
  if (!rows) return -1;
  const std::int32_t begin = EndOf(to);
  to.entry(*rows);
  for (const FieldDesc &field : rows->fields) {
    RowField entry{field};
    to.entry(entry);
  }
  return begin;
}

void WriteRecords(Sections &sections, std::vector<RecordDesc> &records) {
  LanguageOutput &fields = sections[secRecordFields];
  for (RecordDesc &record : records) {
    RecordEntry entry{record, {}};
    if (!record.fields.empty()) {
      entry.places.fields = EndOf(fields);
      WriteList(fields, record.fields);
      if (!record.keys.empty()) entry.places.keys = EndOf(fields) - entry.places.fields;
      for (KeyDesc &key : record.keys) {
        fields.entry(key);
        for (KeySegment &segment : key.segments) Layout(fields, segment);
      }
      entry.places.rows = WriteRows(sections[secRows], record.rows);
    }
    Layout(sections[secRecords], entry);
  }
}

void WriteBlocks(Sections &sections, std::vector<BlockDesc> &blocks) {
  for (BlockDesc &block : blocks) {
    BlockEntry entry{block, {}};
    entry.places.fields = EndOf(sections[secBlockFields]);
    WriteList(sections[secBlockFields], block.fields);
    entry.places.rows = WriteRows(sections[secRows], block.rows);
    Layout(sections[secBlocks], entry);
  }
}

void WriteWindows(LanguageOutput &to, const std::vector<WindowDesc> &windows, bool inStretches) {
  constexpr std::size_t stretch = 65536;
  std::size_t previous = std::string::npos;
  for (const WindowDesc &desc : windows) {
    if (!desc.defined()) continue;
    const std::string window = WriteWindow(desc);
    const std::size_t end = to.bytes.size() + 4 + window.size();
    if (inStretches && to.bytes.size() / stretch != (end - 1) / stretch)
      to.bytes.resize((to.bytes.size() + stretch - 1) / stretch * stretch);
    if (previous != std::string::npos) {
      const auto link = static_cast<std::int32_t>(to.bytes.size() - previous);
      std::memcpy(to.bytes.data() + previous, &link, sizeof link);
    }
    previous = to.bytes.size();
    to.numbers(std::int32_t(-1));
    to.bytes += window;
  }
}

template <class Item> void WriteTable(LanguageOutput &to, const Item *items, std::size_t count) {
  to.bytes.append(reinterpret_cast<const char *>(items), count * sizeof(Item));
}

void WriteSymbols(Sections &sections, const SymbolTable &table) {
  WriteTable(sections[secBuiltins], table.builtins.data(), table.builtins.size());
  WriteTable(sections[secOperators], table.operators.data(), table.operators.size());
  WriteTable(sections[secSymbolHeads], table.heads.data(), table.heads.size());
  WriteTable(sections[secSymbols], table.entries.data(), table.entries.size());
  sections[secSymbolNames].bytes = table.names;
  SymbolSizes sizes{EndOf(sections[secSymbols]), EndOf(sections[secSymbolNames]), CountOf(table.entries),
                    static_cast<std::uint16_t>(table.names.size())};
  Layout(sections[secSymbolSizes], sizes);
}

std::string Write(Language language, bool windowsInStretches) {
  Sections sections;
  sections[secVersion].numbers(language.version);
  LanguageCounts counts{static_cast<std::int32_t>(language.texts.size()),
                        CountOf(language.favourites),
                        CountOf(language.reports),
                        CountOf(language.exports),
                        CountOf(language.imports),
                        CountOf(language.maintenances),
                        CountOf(language.documents),
                        CountOf(language.modules),
                        CountOf(language.registers),
                        CountOf(language.windowList),
                        CountOf(language.numberList),
                        CountOf(language.valueLists),
                        CountOf(language.blocks),
                        static_cast<std::int16_t>(language.characters.set)};
  Layout(sections[secCounts], counts);

  WriteList(sections[secDocuments], language.documents);
  WriteList(sections[secExports], language.exports);
  WriteList(sections[secImports], language.imports);
  WriteList(sections[secMaintenances], language.maintenances);
  WriteList(sections[secReports], language.reports);
  WriteList(sections[secFavourites], language.favourites);
  for (NamedEntry &entry : language.registers) Layout(sections[secRegisters], entry);
  for (NamedEntry &entry : language.modules) Layout(sections[secModules], entry);
  WriteList(sections[secWindowList], language.windowList);
  WriteList(sections[secNumberList], language.numberList);
  WriteList(sections[secValueLists], language.valueLists);
  WriteMenus(sections[secMenus], language.menus);
  WriteTexts(sections, language.texts);

  WriteRecords(sections, language.records);
  WriteBlocks(sections, language.blocks);
  WriteWindows(sections[secWindows], language.windows, windowsInStretches);
  WriteSymbols(sections, language.symbols);
  for (const auto &[table, section] : CharacterSections(language.characters))
    WriteTable(sections[section], table->data(), table->size());

  LanguageOutput file;
  for (const LanguageOutput &section : sections) {
    file.numbers(static_cast<std::uint32_t>(section.bytes.size()));
    file.bytes += section.bytes;
  }
  return file.bytes;
}

} // namespace

std::string WriteLanguageFile(const Language &language, std::string &problem, bool windowsInStretches) {
  try {
    const std::string file = Write(language, windowsInStretches);
    // Reads the file back: if the loader refuses it, the descriptions contain a mistake.
    Language read;
    problem = ReadLanguageFile(file, read);
    for (int i = 0; i < Language::windowClasses && problem.empty(); i++)
      if (language.windows[i].defined() && language.windows[i].windowClass != i)
        problem = "window " + std::to_string(i) + " has another class inside";
    if (problem.empty()) return file;
  } catch (const std::length_error &tooLong) {
    problem = tooLong.what();
  }
  return {};
}
