/*
 * Turns the bytes of a language file into a Language and rejects content whose counts, sizes or
 * offsets do not fit together. LoadDefinitions reads the file into memory, ReadLanguageFile has
 * Read build a complete Language from it, and UseLanguage then replaces the loaded one. Read first
 * cuts the file into sections and reads the counts, since most lists do not say how many entries
 * they have. A helper that finds damage throws LanguageFileDamaged, and ReadLanguageFile turns
 * this into the text it returns.
 */
#include "definitions/languagefile.h"

#include "definitions/windowformat.h"

#include <fstream>
#include <set>

namespace fs = std::filesystem;

namespace {

// In bytes, far more than any register needs. The limit keeps a damaged file from using up the memory.
constexpr std::int32_t LargestRecord = 65536;
constexpr int KeySlots = 450, UserCodeLength = 5;

void Check(bool holds, std::string_view otherwise) {
  if (!holds) throw LanguageFileDamaged{std::string(otherwise)};
}
// Puts the name of the faulty item before the message, so `otherwise` has to continue a sentence
// that begins with that name.
void Check(bool holds, std::string_view whose, std::string_view otherwise) {
  if (!holds) throw LanguageFileDamaged{std::string(whose) + " " + std::string(otherwise)};
}

// ---- lists ----------------------------------------------------------------------------------------------------

template <class Entry> void ReadEntries(LanguageInput &from, std::vector<Entry> &list, std::int16_t count) {
  // Resize throws on a negative count, which would otherwise become a huge size.
  Resize(list, count);
  for (Entry &entry : list) from.entry(entry);
}
template <class Entry> std::vector<Entry> ReadList(std::string_view section, std::int16_t count) {
  LanguageInput from(section);
  std::vector<Entry> list;
  ReadEntries(from, list, count);
  return list;
}
// These entries have no length in front, so they go through Layout and not through entry(). Each
// takes 88 bytes: two 2-byte numbers and two names with 42 bytes of room.
std::vector<NamedEntry> ReadNamedList(std::string_view section, std::int16_t count) {
  LanguageInput from(section);
  std::vector<NamedEntry> list;
  Resize(list, count);
  for (NamedEntry &entry : list) Layout(from, entry);
  return list;
}

// No count is stored for the menus: an entry with number 0 ends the list. Without it, the next
// read runs out of bytes and throws.
std::vector<MenuEntry> ReadMenus(std::string_view section) {
  LanguageInput from(section);
  std::vector<MenuEntry> menus;
  while (true) {
    MenuEntry menu;
    from.entry(menu);
    if (menu.number == 0) return menus;
    // Layout for the menu has only given `items` its size from the stored count. The items follow
    // the menu directly and must be read before the next menu.
    for (MenuItemEntry &item : menu.items) from.entry(item);
    menus.push_back(std::move(menu));
  }
}

std::vector<LangText> ReadTexts(std::string_view numbers, std::string_view offsets, std::string_view pool,
                                std::int32_t count) {
  LanguageInput number(numbers), offset(offsets);
  std::vector<LangText> texts;
  for (std::int32_t i = 0; i < count; i++) {
    LangText text;
    std::uint32_t begin;
    number.numbers(text.number);
    offset.numbers(begin);
    // GetLangText does a binary search in this list, so the numbers must rise strictly. A
    // duplicate is refused too, as the search would only ever find the first of the two.
    Check(texts.empty() || texts.back().number < text.number, "the numbers of its texts do not rise");
    // Offsets count from the start of the pool, so each text gets a fresh input. Texts may
    // therefore lie in any order, and two numbers may share the same bytes.
    LanguageInput from(pool);
    from.take(begin);
    from.text(text.text);
    texts.push_back(std::move(text));
  }
  return texts;
}

// ---- descriptions ---------------------------------------------------------------------------------------------

void CheckField(const FieldDesc &field, std::int32_t size) {
  // A second name takes no bytes of its own, as it refers to the place of another field. Any other
  // type without storage is refused.
  const bool stored = field.storage() > 0 || field.type == ftSecondName;
  Check(stored && (!IsTextType(field.type) || (field.length > 0 && field.length <= 255)), field.name,
        "cannot be stored");
  // The storage is subtracted from the size, not added to the offset, because a huge offset from a
  // damaged file could overflow the sum. A field larger than its record gives a negative limit and
  // fails as well.
  Check(field.offset >= 0 && field.offset <= size - field.storage(), field.name, "lies outside its record");
}

// Reads the description of the rows at this offset. -1: the register or block has no rows.
std::optional<RowDesc> ReadRows(std::string_view section, std::int32_t offset) {
  if (offset == -1) return {};
  Check(offset >= 0, "rows begin before their section");
  LanguageInput from(section);
  from.take(offset);
  RowDesc rows;
  from.entry(rows);
  Check(rows.size > 0 && rows.size <= LargestRecord && rows.kinds > 0, "rows have no possible size");
  for (FieldDesc &field : rows.fields) {
    // The type RowField selects the Layout that starts with the kind of row and has another order
    // of numbers than a plain FieldDesc. The assignment below keeps just the FieldDesc part, which
    // is all there is.
    RowField read;
    from.entry(read);
    field = read;
    CheckField(field, rows.size);
    Check(field.kind >= 1 && field.kind <= rows.kinds, field.name, "belongs to no kind of row");
  }
  return rows;
}

// The caller must have given `fields` its final size, which the Layout of the record or block
// does. Afterwards `from` stands directly behind the last field.
void ReadFields(LanguageInput &from, std::vector<FieldDesc> &fields, std::int32_t size) {
  for (FieldDesc &field : fields) {
    from.entry(field);
    CheckField(field, size);
  }
}

void CheckKey(const RecordDesc &record, const KeyDesc &key) {
  Check(key.slot >= 1 && key.slot <= KeySlots && !key.segments.empty(), key.name, "is no possible key");
  // An entry takes the key length plus 12 bytes, and a node has 8 bytes besides its entries. For
  // length 20, three entries need 8 + 3 * 32 = 104 bytes, so the node has the minimum of 504 and
  // holds at most 15 entries. For length 200, three entries need 8 + 3 * 212 = 644 bytes, which
  // becomes the node size.
  Check(key.length > 0 && key.entriesPerNode >= 3 && key.nodeSize == std::max(504, 8 + 3 * (key.length + 12)) &&
            key.nodeSize >= 8 + key.entriesPerNode * (key.length + 12),
        key.name, "does not fit its index");
  for (const KeySegment &segment : key.segments) {
    Check(segment.field >= 0 && segment.field < static_cast<int>(record.fields.size()), key.name, "names no field");
    const FieldDesc &field = record.fields[segment.field];
    // A segment repeats the type, offset and size of its field, and both copies must agree. The
    // segment must also fit within the key at its keyOffset.
    Check(segment.type == field.type && segment.offset == field.offset && segment.length == field.storage() &&
              segment.keyOffset >= 0 && segment.keyOffset <= key.length - segment.length,
          key.name, "does not agree with its fields");
  }
  if (record.simple) Check(key.length == record.size, key.name, "does not hold the whole record");
}

// Finds the fields that have a special meaning, such as `Sign`: the code of the user who has stored the record.
void FindSpecialFields(RecordDesc &record) {
  // These offsets are worked out from the fields, which replaces the signOffset that Layout has
  // read. -1 remains where no field fits. For rows and handles the first matching field counts,
  // for `Sign` the last.
  record.signOffset = record.rowsOffset = record.handleOffset = -1;
  for (const FieldDesc &field : record.fields) {
    if (field.name == "Sign" && IsTextType(field.type) && field.length >= UserCodeLength)
      record.signOffset = field.offset;
    if (field.type == ftRows && record.rowsOffset < 0) record.rowsOffset = field.offset;
    if (IsHandleType(field.type) && record.handleOffset < 0) record.handleOffset = field.offset;
  }
}

// The heads have no count: reading goes on until the section is used up, and the position of a
// head is its register number. Numbers without a register therefore need a head too.
void ReadRecords(const std::array<std::string_view, SectionCount> &sections, std::vector<RecordDesc> &records) {
  LanguageInput heads(sections[secRecords]);
  // Lives outside the loop because a key slot must be unique among all registers, not just within
  // one.
  std::set<int> slots;
  for (Register number = 0; heads.left() > 0; number++) {
    Check(number <= LastRegister, "it has too many registers");
    RecordDesc &record = records[number];
    RecordEntry entry{record, {}};
    Layout(heads, entry);
    record.number = number;
    // Layout has already filled the record from the placeholder, so it is reset to an empty
    // description.
    if (entry.places.fields == -1) { // no register has this number
      record = {};
      continue;
    }
    // Number 0 must stay empty, because DescribeRecord returns that record for numbers out of
    // range.
    Check(number > 0 && record.size > 0 && record.size <= LargestRecord && entry.places.fields >= 0, record.variable,
          "has no possible size or place");
    LanguageInput from(sections[secRecordFields]);
    from.take(entry.places.fields);
    ReadFields(from, record.fields, record.size);
    // The keys are read on from where the fields ended, each followed by its segments. CheckKey
    // looks up the fields, so these must be complete by now.
    for (KeyDesc &key : record.keys) {
      from.entry(key);
      for (KeySegment &segment : key.segments) Layout(from, segment);
      CheckKey(record, key);
      Check(slots.insert(key.slot).second, key.name, "has the place of another key");
    }
    record.rows = ReadRows(sections[secRows], entry.places.rows);
    FindSpecialFields(record);
  }
}

std::vector<BlockDesc> ReadBlocks(const std::array<std::string_view, SectionCount> &sections, std::int16_t count) {
  LanguageInput heads(sections[secBlocks]);
  std::vector<BlockDesc> blocks;
  Resize(blocks, count);
  for (BlockDesc &block : blocks) {
    BlockEntry entry{block, {}};
    Layout(heads, entry);
    Check(block.number > 0 && block.size > 0 && block.size <= LargestRecord, block.variable,
          "has no possible number or size");
    // A block without fields may have -1 as their place, so the place is checked only when there
    // is something to read.
    if (!block.fields.empty()) {
      Check(entry.places.fields >= 0, block.variable, "has no place for its fields");
      LanguageInput from(sections[secBlockFields]);
      from.take(entry.places.fields);
      ReadFields(from, block.fields, block.size);
    }
    block.rows = ReadRows(sections[secRows], entry.places.rows);
    if (block.rows) Check(block.rows->size == block.size, block.variable, "differs in size from its rows");
  }
  return blocks;
}

// ---- windows and names ----------------------------------------------------------------------------------------

// Checks the offsets of all fields in a window. Windows later read and write records at these offsets without checking
// them.
void CheckWindow(const WindowDesc &window) {
  const auto lies = [](std::int32_t offset, FieldType type, int length, std::int32_t size) {
    return offset >= 0 && offset <= size - FieldStorage(type, length);
  };
  const std::string whose = "a field of window " + std::to_string(window.windowClass);
  for (const FieldItem &field : window.fields)
    Check(lies(field.offset, field.type, field.length, window.recordSize), whose, "lies outside its record");
  for (const ListColumn &column : window.listColumns)
    Check(lies(column.offset, column.type, column.length, window.recordSize), whose, "lies outside its record");
  for (const MatrixColumn &column : window.columns) {
    // A column with offset -1 takes no data from the row and needs no check. For other columns the
    // row size of the matrix is the limit, so there must be exactly one matrix.
    const bool isLabel = column.offset == -1;
    Check(isLabel || (window.matrices.size() == 1 &&
                      lies(column.offset, column.type, column.length, window.matrices[0].rowSize)),
          whose, "lies outside its row");
  }
}

// The description of each window begins with the number of bytes to the next one; -1: it is the last one.
void ReadWindows(std::string_view section, std::vector<WindowDesc> &windows) {
  LanguageInput from(section);
  // An empty section means no windows. The link includes its own 4 bytes: a link of 100 leaves 96
  // bytes of description. The last window gets all the bytes that are left.
  for (bool last = section.empty(); !last;) {
    std::int32_t link;
    from.numbers(link);
    last = link == -1;
    Check(last || link >= 4, "a window has no length");
    WindowDesc window = ReadWindow(from.take(last ? from.left() : link - 4));
    CheckWindow(window);
    // Copied first, because the window is moved into the list below. If two windows have the same
    // class, the later one replaces the earlier.
    const int windowClass = window.windowClass;
    Check(windowClass >= 0 && windowClass < Language::windowClasses, "a window has no possible class");
    windows[windowClass] = std::move(window);
  }
}

// Copies the bytes straight into the items, so their layout in memory is the file format. A
// section that is too short throws; bytes beyond `count` items are ignored.
template <class Item> void ReadTable(std::string_view section, Item *items, std::size_t count) {
  const std::string_view bytes = LanguageInput(section).take(count * sizeof(Item));
  if (count > 0) std::memcpy(static_cast<void *>(items), bytes.data(), bytes.size());
}

SymbolTable ReadSymbols(const std::array<std::string_view, SectionCount> &sections) {
  SymbolSizes sizes;
  LanguageInput from(sections[secSymbolSizes]);
  Layout(from, sizes);

  SymbolTable table;
  // Built-ins and operators have no stored count, so it follows from the size of their section.
  table.builtins.resize(sections[secBuiltins].size() / sizeof(Builtin));
  table.operators.resize(sections[secOperators].size() / sizeof(OperatorRule));
  Resize(table.entries, sizes.entries);
  ReadTable(sections[secBuiltins], table.builtins.data(), table.builtins.size());
  ReadTable(sections[secOperators], table.operators.data(), table.operators.size());
  ReadTable(sections[secSymbolHeads], table.heads.data(), table.heads.size());
  ReadTable(sections[secSymbols], table.entries.data(), table.entries.size());
  table.names = LanguageInput(sections[secSymbolNames]).take(sizes.names);

  const int count = sizes.entries;
  // -1 is allowed as the end of a chain or as no symbol.
  const auto isSymbol = [&](int symbol) { return symbol >= -1 && symbol < count; };
  for (const std::int16_t head : table.heads) Check(isSymbol(head), "a name is missing");
  for (int i = 0; i < count; i++) {
    const Symbol &symbol = table.entries[i];
    // Each link must lead to a higher index, so every chain ends: symbol 5 may lead to 9, but not
    // to 2 or to itself.
    Check(isSymbol(symbol.next) && (symbol.next == -1 || symbol.next > i), "its names go round in a circle");
    Check(symbol.name < table.names.size(), "a name is missing");
    if (symbol.kind == skBuiltin || symbol.kind == skOperator) {
      // The value of such a symbol is an index into the table of built-ins or operators, so that
      // table sets its limit.
      const std::size_t known = symbol.kind == skBuiltin ? table.builtins.size() : table.operators.size();
      Check(symbol.value >= 0 && symbol.value < static_cast<int>(known), table.nameOf(i), "has no meaning");
    }
  }
  // Names end with a zero byte, so one at the very end stops even the last name. The names can be
  // empty only if there are no symbols, as the loop refuses every name offset in that case.
  Check(table.names.empty() || table.names.back() == '\0', "its last name has no end");
  for (const Builtin &builtin : table.builtins) Check(isSymbol(builtin.arguments), "a built-in has no arguments");
  return table;
}

// ---- the file -------------------------------------------------------------------------------------------------

std::array<std::string_view, SectionCount> SplitSections(std::string_view file) {
  // The sections are views into `file`, whose bytes must stay in place until Read is done. Their
  // index is the Section value, so the order of that enum is the order in the file.
  std::array<std::string_view, SectionCount> sections;
  LanguageInput from(file);
  for (std::string_view &section : sections) {
    std::uint32_t size;
    from.numbers(size);
    section = from.take(size);
  }
  Check(from.left() == 0, "there is more behind its end");
  return sections;
}

Language Read(std::string_view file) {
  const auto sections = SplitSections(file);
  Language language;
  LanguageInput(sections[secVersion]).numbers(language.version);
  LanguageCounts counts;
  LanguageInput head(sections[secCounts]);
  Layout(head, counts);

  language.documents = ReadList<JobEntry>(sections[secDocuments], counts.documents);
  language.exports = ReadList<JobEntry>(sections[secExports], counts.exports);
  language.imports = ReadList<JobEntry>(sections[secImports], counts.imports);
  language.maintenances = ReadList<JobEntry>(sections[secMaintenances], counts.maintenances);
  language.reports = ReadList<JobEntry>(sections[secReports], counts.reports);
  language.favourites = ReadList<FavouriteEntry>(sections[secFavourites], counts.favourites);
  language.registers = ReadNamedList(sections[secRegisters], counts.registers);
  language.modules = ReadNamedList(sections[secModules], counts.modules);
  language.windowList = ReadList<WindowEntry>(sections[secWindowList], counts.windowList);
  language.numberList = ReadList<NumberEntry>(sections[secNumberList], counts.numberList);
  language.valueLists = ReadList<ValueList>(sections[secValueLists], counts.valueLists);
  language.menus = ReadMenus(sections[secMenus]);
  language.texts = ReadTexts(sections[secTextNumbers], sections[secTextOffsets], sections[secTexts], counts.texts);

  ReadRecords(sections, language.records);
  language.blocks = ReadBlocks(sections, counts.blocks);
  ReadWindows(sections[secWindows], language.windows);
  language.symbols = ReadSymbols(sections);

  language.characters.set = static_cast<desk::CharacterSet>(counts.characterSet);
  for (const auto &[table, section] : CharacterSections(language.characters))
    ReadTable(sections[section], table->data(), table->size());
  return language;
}

} // namespace

std::string ReadLanguageFile(std::string_view file, Language &language) {
  try {
    // Read builds its own Language, so if it throws, this assignment does not happen and the
    // caller's object keeps its content.
    language = Read(file);
    return {};
  } catch (const LanguageFileDamaged &damage) {
    return damage.reason;
  }
}

fs::path FindLanguageFile(const fs::path &folder) {
  // Both editions of a language are tried before the next language: MOSWE.WIN, LOSWE.WIN,
  // MOENG.WIN and so on.
  for (const std::string_view language : LanguageCodes)
    for (const std::string_view edition : {"MO", "LO"}) {
      const fs::path file = folder / (std::string(edition) + std::string(language) + ".WIN");
      // With an error code the test does not throw, so a folder that cannot be read counts as one
      // without the file.
      std::error_code ignored;
      if (fs::is_regular_file(file, ignored)) return file;
    }
  return {};
}

std::string LoadDefinitions(const fs::path &file) {
  // Opened at its end, so that tellg gives the size of the file.
  std::ifstream input(file, std::ios::binary | std::ios::ate);
  if (!input) return "No language file available";
  std::string content(static_cast<std::size_t>(input.tellg()), '\0');
  input.seekg(0).read(content.data(), static_cast<std::streamsize>(content.size()));
  if (!input) return "The language file cannot be read";

  // Filled separately, so that a damaged file leaves the loaded language as it was.
  Language language;
  const std::string damage = ReadLanguageFile(content, language);
  if (!damage.empty()) return "The language file " + file.filename().string() + " is damaged: " + damage;
  UseLanguage(std::move(language));
  return {};
}
