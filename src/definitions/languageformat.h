// The bytes of the language file (docs/language-file.md). Each kind of entry has one function Layout, which both writes
// and reads it. Only the writer and the loader include this header. The format of windows is in windowformat.h.
#pragma once

#include "definitions/language.h"

#include <bit>
#include <cstring>
#include <stdexcept>

static_assert(std::endian::native == std::endian::little, "the file is read and written as the machine has it");

// The file consists of these sections in this order. Each is a 32-bit length, followed by that many bytes.
enum Section {
  secVersion,
  secCounts,
  secDocuments,
  secExports,
  secImports,
  secMaintenances,
  secNumberList,
  secRegisters,
  secValueLists,
  secReports,
  secWindowList,
  secModules,
  secFavourites,
  secMenus,
  secBlocks,
  secBlockFields,
  secRecords,
  secRecordFields,
  secRows,
  secTextNumbers,
  secTextOffsets,
  secTexts,
  secFromForeign,
  secToForeign,
  secOrder,
  secWindows,
  secSymbolSizes,
  secBuiltins,
  secOperators,
  secSymbolHeads,
  secSymbols,
  secSymbolNames,
  secLinePrinter,
  secLinePrinterAccents,
  secForeignCapitals,
  secCapitals,
  SectionCount
};

// ---- writing and reading with the same Layout -----------------------------------------------------------------

class LanguageOutput {
public:
  std::string bytes;

  // Writes each number with the size of its C++ type.
  template <class... Numbers> void numbers(const Numbers &...number) {
    (bytes.append(reinterpret_cast<const char *>(&number), sizeof number), ...);
  }
  // Writes a length byte and the characters. `room`: fills up with zeros to this many bytes; 0: does not fill up.
  void text(const std::string &text, std::size_t room = 0) {
    if (text.size() > (room ? room - 2 : 255)) throw std::length_error("\"" + text + "\" is too long");
    const std::size_t end = bytes.size() + (room ? room : text.size() + 1);
    bytes.push_back(static_cast<char>(text.size()));
    bytes += text;
    bytes.resize(end);
  }
  // Writes an entry: its own length in bytes, then its content, filled up with zeros to a multiple of 4 bytes.
  template <class Entry> void entry(Entry &entry) {
    const std::size_t begin = bytes.size();
    numbers(std::uint16_t());
    Layout(*this, entry);
    bytes.resize(begin + (bytes.size() - begin + 3) / 4 * 4);
    if (bytes.size() - begin > 0xFFFF) throw std::length_error("an entry has more than 65535 bytes");
    const auto length = static_cast<std::uint16_t>(bytes.size() - begin);
    std::memcpy(bytes.data() + begin, &length, sizeof length);
  }
};

struct LanguageFileDamaged {
  std::string reason;
};

// Reads the bytes of a language file. If they end too early, it throws LanguageFileDamaged.
class LanguageInput {
public:
  explicit LanguageInput(std::string_view bytes) : rest_(bytes) {}

  std::size_t left() const { return rest_.size(); }
  std::string_view take(std::size_t size) {
    if (size > rest_.size()) throw LanguageFileDamaged{"it ends too early"};
    const std::string_view taken = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return taken;
  }
  template <class... Numbers> void numbers(Numbers &...number) {
    (std::memcpy(&number, take(sizeof number).data(), sizeof number), ...);
  }
  void text(std::string &text, std::size_t room = 0) {
    std::uint8_t size;
    numbers(size);
    if (room && size > room - 2) throw LanguageFileDamaged{"a name is longer than its room"};
    text = take(size);
    if (room) take(room - 1 - size);
  }
  template <class Entry> void entry(Entry &entry) {
    std::uint16_t length;
    numbers(length);
    if (length < sizeof length) throw LanguageFileDamaged{"an entry has no length"};
    LanguageInput content(take(length - sizeof length));
    Layout(content, entry);
  }

private:
  std::string_view rest_;
};

// ---- lists ----------------------------------------------------------------------------------------------------

// How many entries the lists have.
struct LanguageCounts {
  std::int32_t texts = 0;
  std::int16_t favourites = 0, reports = 0, exports = 0, imports = 0, maintenances = 0, documents = 0, modules = 0,
               registers = 0, windowList = 0, numberList = 0, valueLists = 0, blocks = 0;
  std::int16_t characterSet = 0; // number of the code page
};
void Layout(auto &io, LanguageCounts &counts) {
  std::int16_t unused = 0;
  io.numbers(counts.texts, counts.favourites, counts.reports, counts.exports, counts.imports, counts.maintenances,
             counts.documents, counts.modules, counts.registers, counts.windowList, counts.numberList, unused,
             counts.valueLists, counts.blocks, counts.characterSet);
}

void Layout(auto &io, JobEntry &job) {
  io.numbers(job.specification, job.number, job.opens, job.module);
  io.text(job.name);
}
void Layout(auto &io, FavouriteEntry &favourite) {
  std::int16_t unused = 0;
  io.numbers(unused, favourite.specification, favourite.report, favourite.opens, unused);
}
void Layout(auto &io, NamedEntry &entry) {
  io.numbers(entry.number, entry.module);
  io.text(entry.name, 42);
  io.text(entry.shortName, 42);
}
void Layout(auto &io, WindowEntry &window) {
  io.numbers(window.windowClass, window.module);
  io.text(window.name);
}
void Layout(auto &io, NumberEntry &entry) {
  io.numbers(entry.number);
  io.text(entry.name);
}

template <class Item> std::int16_t CountOf(const std::vector<Item> &items) {
  if (items.size() > 32767) throw std::length_error("a list has more than 32767 entries");
  return static_cast<std::int16_t>(items.size());
}
template <class Item> void Resize(std::vector<Item> &items, std::int16_t count) {
  if (count < 0) throw LanguageFileDamaged{"a count is below zero"};
  items.resize(count);
}

void Layout(auto &io, ValueList &list) {
  std::int16_t count = CountOf(list.values), unused = 0;
  io.numbers(list.number, count, unused);
  Resize(list.values, count);
  for (ValueList::Value &value : list.values) io.numbers(value.code, value.text);
}
void Layout(auto &io, MenuItemEntry &item) {
  io.numbers(item.first, item.shortcut, item.item);
  io.text(item.text);
}
void Layout(auto &io, MenuEntry &menu) { // the items themselves come later in the file
  std::int16_t count = CountOf(menu.items);
  io.numbers(menu.number, count);
  Resize(menu.items, count);
  io.text(menu.title);
}

// ---- descriptions ---------------------------------------------------------------------------------------------

void Layout(auto &io, FieldDesc &field) {
  io.numbers(field.type, field.offset, field.length, field.flags);
  io.text(field.name);
}
struct RowField : FieldDesc {};
void Layout(auto &io, RowField &field) {
  io.numbers(field.kind, field.offset, field.type, field.length, field.flags);
  io.text(field.name);
}
void Layout(auto &io, RowDesc &rows) { // the fields themselves come later in the file
  std::int16_t count = CountOf(rows.fields);
  io.numbers(count, rows.size, rows.kinds);
  Resize(rows.fields, count);
  io.text(rows.name);
}
void Layout(auto &io, KeyDesc &key) { // the segments themselves come later in the file
  std::int16_t segments = CountOf(key.segments), main = key.main, automatic = key.automaticNumber, mainAgain = main;
  io.numbers(key.slot, key.nodeSize, segments, key.length, key.entriesPerNode, main, automatic, mainAgain);
  io.text(key.name);
  Resize(key.segments, segments);
  key.main = main;
  key.automaticNumber = automatic;
}
void Layout(auto &io, KeySegment &segment) {
  std::int16_t unused = 0;
  io.numbers(segment.field, segment.length, segment.offset, segment.keyOffset, segment.type, unused);
}

// Where the language file describes the fields, rows and keys of a register or settings block. -1: it has none.
struct RecordPlaces {
  // `keys` is counted from `fields`: if `fields` is 1000 and `keys` is 240, the keys begin at 1240.
  std::int32_t fields = -1, rows = -1, keys = -1;
};
struct RecordEntry {
  RecordDesc &record;
  RecordPlaces places;
};
void Layout(auto &io, RecordEntry &entry) {
  RecordDesc &record = entry.record;
  std::int16_t fields = CountOf(record.fields), lastKey = CountOf(record.keys) - 1, simple = record.simple,
               hasHandle = record.handleOffset >= 0, unused = 0;
  io.numbers(record.size, record.signOffset, entry.places.fields, entry.places.rows, entry.places.keys, lastKey, simple,
             fields, hasHandle, unused);
  io.text(record.name, 42);
  io.text(record.variable, 42);
  io.text(record.tag, 42);
  record.simple = simple;
  Resize(record.fields, fields);
  Resize(record.keys, static_cast<std::int16_t>(lastKey + 1));
}

struct BlockEntry {
  BlockDesc &block;
  RecordPlaces places;
};
void Layout(auto &io, BlockEntry &entry) {
  BlockDesc &block = entry.block;
  std::int16_t fixed = block.fixed(), fields = CountOf(block.fields);
  io.numbers(block.number, fixed, block.size, entry.places.fields, entry.places.rows, fields);
  io.text(block.name, 22);
  io.text(block.variable, 22);
  io.text(block.tag, 22);
  Resize(block.fields, fields);
}

// ---- characters and names ----------------------------------------------------------------------------------------------------

struct CharacterSection {
  CharacterTable *table;
  Section section;
};
inline std::array<CharacterSection, 7> CharacterSections(CharacterTables &characters) {
  return {{{&characters.fromForeign, secFromForeign},
           {&characters.toForeign, secToForeign},
           {&characters.order, secOrder},
           {&characters.linePrinter, secLinePrinter},
           {&characters.linePrinterAccents, secLinePrinterAccents},
           {&characters.foreignCapitals, secForeignCapitals},
           {&characters.capitals, secCapitals}}};
}

struct SymbolSizes {
  std::int32_t entryBytes = 0, nameBytes = 0;
  std::int16_t entries = 0;
  std::uint16_t names = 0; // bytes in use in secSymbolNames, the section with all names that scripts can use
};
void Layout(auto &io, SymbolSizes &sizes) { io.numbers(sizes.entryBytes, sizes.nameBytes, sizes.entries, sizes.names); }
