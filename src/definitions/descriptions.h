// What the program knows of registers, settings blocks and their rows: read once from the language file, and
// checked there, so that everybody else can rely on it.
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
  static constexpr std::int16_t convertedCode = 16, inner = 32; // flags

  std::string name;
  FieldType type = ftNone;
  std::int32_t offset = 0;
  std::int16_t length = 0; // characters of a text, value list of ftValue
  std::int16_t flags = 0;
  std::int16_t kind = 1; // row fields: the kind of row that has it

  int storage() const { return FieldStorage(type, length); }
  // Imports translate the code through the table of settings block 245.
  bool isConverted() const { return flags & convertedCode; }
  // The program's own note. Of all texts, only a whole backup has it.
  bool isInner() const { return flags & inner; }
};

struct Gap { // bytes that no field has
  std::int32_t begin = 0, end = 0;
};

struct RowDesc {
  std::string name;
  std::int32_t size = 0;
  std::int16_t kinds = 1; // with more than one, every row begins with its kind
  std::vector<FieldDesc> fields;
  std::vector<std::vector<Gap>> gaps; // of rows of each kind, from 1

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
  std::int16_t slot = 0; // its place among all keys, 1 to 450
  std::int32_t nodeSize = 504;
  std::int16_t length = 0;
  std::int16_t entriesPerNode = 0;
  bool main = false;
  bool automaticNumber = false; // a new record gets the next free number
  std::vector<KeySegment> segments;
};

struct RecordDesc {
  Register number = 0;
  std::string name;     // of the register: begins the names of its indexes, and its section in text backups
  std::string variable; // of its record variable, such as "InvoiceVc"
  std::string tag;      // empty: the name
  std::int32_t size = 0;
  std::int32_t signOffset = -1;   // where the code of the user who stores it goes
  std::int32_t rowsOffset = -1;   // the field of type ftRows
  std::int32_t handleOffset = -1; // the first field of a Handle type, mostly the same
  bool simple = false;            // records live whole inside their keys and have no ids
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
  std::int32_t size = 0;         // of the block, or of a row
  std::vector<FieldDesc> fields; // a fixed block's
  std::vector<Gap> gaps;
  std::optional<RowDesc> rows; // a block of rows, kept in a Handle

  bool fixed() const { return !rows; }
  const FieldDesc *find(std::string_view field) const;
};

// The description of a register; one without fields for a number that the language file does not describe.
const RecordDesc &DescribeRecord(Register number);
const BlockDesc *FindBlockDesc(BlockNumber number);
const std::vector<BlockDesc> &AllBlocks();
int RecordTypeSize(Register number);
Register RecordTypeByName(std::string_view variable); // -1 when unknown

// Tests describe registers of their own instead of loading a language file.
void DefineRecord(RecordDesc description);
void DefineBlock(BlockDesc description);

// Fields by name. An unknown name is logged and shown, and nothing changes.
str255 F3Get(Register number, const void *record, std::string_view name);
void F3Set(Register number, void *record, std::string_view name, std::string_view text);
str255 RowF3Get(Register number, const void *row, std::string_view name);
void RowF3Set(Register number, void *row, std::string_view name, std::string_view text);
