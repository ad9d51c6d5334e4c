// Descriptions of registers, settings blocks and their rows. They are read from the language file when the program
// starts. The loader checks them, so callers need not check sizes and offsets again.
#pragma once

#include "definitions/fieldtypes.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

using Register = std::int16_t; // number of a register, 1 to 156
using BlockNumber = std::int16_t;

constexpr Register LastRegister = 156;

struct FieldDesc {
  static constexpr std::int16_t convertedCode = 16, inner = 32; // `flags` can have these bits

  std::string name;
  FieldType type = ftNone;
  std::int32_t offset = 0;
  std::int16_t length = 0; // characters of a text; for ftValue the number of its value list
  std::int16_t flags = 0;
  std::int16_t kind = 1; // for fields of rows: which kind of row has the field

  int storage() const { return FieldStorage(type, length); }
  // An import replaces the code by another one if the conversion table lists it (settings ConvAccBlock).
  bool isConverted() const { return flags & convertedCode; }
  // Only the program fills this field. Exports leave it out, except the backup of a whole company.
  bool isInner() const { return flags & inner; }
};

struct Gap { // bytes of a record or row that belong to no field
  std::int32_t begin = 0, end = 0;
};

struct RowDesc {
  std::string name;
  std::int32_t size = 0;
  std::int16_t kinds = 1; // if there are several kinds, every row begins with the number of its kind
  std::vector<FieldDesc> fields;
  std::vector<std::vector<Gap>> gaps; // unused bytes between or behind the fields, for each kind of row

  const FieldDesc *find(std::string_view name, int kind = 1) const;
  int kindOf(const void *row) const;
};

struct KeySegment {
  std::int16_t field = 0;     // index in the register's fields
  std::int16_t length = 0;    // bytes
  std::int32_t offset = 0;    // in the record
  std::int32_t keyOffset = 0; // in the key
  FieldType type = ftNone;
};

struct KeyDesc {
  std::string name;
  std::int16_t slot = 0; // number of the key among those of all registers, 1 to 450
  std::int32_t nodeSize = 504;
  std::int16_t length = 0;
  std::int16_t entriesPerNode = 0;
  bool main = false;
  bool automaticNumber = false; // a new record gets the next free number
  std::vector<KeySegment> segments;
};

struct RecordDesc {
  Register number = 0;
  std::string name;     // name of the register; the names of its indexes begin with it
  std::string variable; // name of the type of its records, such as "InvoiceVc"
  std::string tag;      // name of its section in text backups; empty: `name`
  std::int32_t size = 0;
  std::int32_t signOffset = -1;   // field `Sign`, which gets the code of the user who stores the record
  std::int32_t rowsOffset = -1;   // the field of type ftRows
  std::int32_t handleOffset = -1; // the first field with a Handle to data outside the record
  bool simple = false;            // records are stored only in the indexes, and have no ids
  std::vector<FieldDesc> fields;
  std::vector<Gap> gaps;
  std::vector<KeyDesc> keys;
  std::optional<RowDesc> rows;

  const FieldDesc *find(std::string_view field) const;
  const KeyDesc *findKey(std::string_view key) const;
  const KeyDesc *mainKey() const; // null when there is none
};

struct BlockDesc {
  BlockNumber number = 0;
  std::string name, variable, tag;
  std::int32_t size = 0;         // of the settings, or of one row
  std::vector<FieldDesc> fields; // empty if the settings are a list of rows
  std::vector<Gap> gaps;
  std::optional<RowDesc> rows; // only if the settings are a list of rows

  bool fixed() const { return !rows; }
  const FieldDesc *find(std::string_view field) const;
};

// The description of a register. It has no fields if the language file does not describe this number.
const RecordDesc &DescribeRecord(Register number);
const BlockDesc *FindBlockDesc(BlockNumber number);
const std::vector<BlockDesc> &AllBlocks();
int RecordTypeSize(Register number);
Register RecordTypeByName(std::string_view variable); // -1 when unknown

// The descriptions of registers and settings blocks normally come from the language file. These functions add others:
// those in a user's scripts, and those of tests that do not load a language file.
void DefineRecord(RecordDesc description);
void DefineBlock(BlockDesc description);

// Read and set a field by its name, as text. F3Get and F3Set log and show an error if the record has no such field.
// RowF3Get and RowF3Set ignore an unknown name.
str255 F3Get(Register number, const void *record, std::string_view name);
void F3Set(Register number, void *record, std::string_view name, std::string_view text);
str255 RowF3Get(Register number, const void *row, std::string_view name);
void RowF3Set(Register number, void *row, std::string_view name, std::string_view text);
