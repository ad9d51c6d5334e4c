// Where the fields of records, settings blocks and rows lie. A company's file stores this as text, one line for each
// register and block (docs/database-file.md):
//
//   register 5 InvoiceVc 1396:ndt22hd 408:it22a SerNr=4:0+4 InvDate=10:4+6,0+4
//
// Names of fields are left out, as they can be changed at any time. `SerNr=4:0+4` is a key named SerNr: it has 4 bytes,
// and one field, with 4 bytes from byte 0 of the record.
#pragma once

#include "definitions/language.h"

#include <optional>
#include <string>
#include <vector>

struct StoredField {
  char type = 0; // i, n: a number of 2 or 4 bytes, d: date, s: stamp, a: amount, t: text, h: Handle
  std::int32_t offset = 0, size = 0;

  std::int32_t end() const { return offset + size; }
  friend bool operator==(const StoredField &, const StoredField &) = default;
};

// Where the fields of a record, a settings block or a row lie.
struct BytesLayout {
  std::int32_t size = 0; // in bytes; 0: the register has no rows, or the block has only rows
  // The rows of a document can be of several kinds, such as items and texts, with different fields. `kinds` has a list
  // of fields for each kind of row. For a record or a settings block, it has a single list.
  std::vector<std::vector<StoredField>> kinds;

  friend bool operator==(const BytesLayout &, const BytesLayout &) = default;
};

struct KeyLayout {
  std::string name;
  std::int32_t length = 0; // of the key, in bytes
  std::string fields;      // offsets and sizes of its fields in the record
  bool isWhole = true;     // false: some records still lack their entry in the index

  friend bool operator==(const KeyLayout &, const KeyLayout &) = default;
};

struct Layout {
  bool isBlock = false;
  std::int16_t number = 0;
  std::string name;
  bool ofScript = false; // described by a user's script, which runs after the company was opened
  bool inKeys = false;   // a register whose records are stored whole inside their keys
  BytesLayout fixed, rows;
  std::vector<KeyLayout> keys;

  friend bool operator==(const Layout &, const Layout &) = default;
};

Layout LayoutOf(const RecordDesc &record);
Layout LayoutOf(const BlockDesc &block);
// Remembers that a script of the user describes this register or settings block. LayoutOf then sets `ofScript`.
void NoteOfScript(bool isBlock, std::int16_t number);
bool IsOfScript(bool isBlock, std::int16_t number);
std::vector<Layout> AllLayouts(const Language &language);

std::string LayoutText(const Layout &layout);            // one line, without a line break
std::optional<Layout> ReadLayout(std::string_view line); // nothing if the line is not valid

// Whether every field of `before` has the same offset in `now`, so that records stored with `before` can still be read.
// `now` may have new fields, at the end or in gaps, and longer texts if no other field had to move for them.
bool HasPlacesOf(const Layout &now, const Layout &before);

// A checksum of all layouts in a language file. The program is compiled for the layouts whose checksum is in
// "registers/layoutmark.h". With others, it would write into the wrong fields.
std::uint32_t LayoutMark(const Language &language);
std::uint32_t MarkOf(std::string_view layouts); // `layouts`: the lines of all layouts
