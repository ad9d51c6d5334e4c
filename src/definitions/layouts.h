// The positions of the fields in records, settings blocks and rows. A company's file stores them as text
// (docs/database-file.md):
//
//   register 61 DepartmentVc 68:t6t62 - Code=6:0+6
//
// A department has 68 bytes: a text of 6 bytes and one of 62. It has no rows (`-`). The key `Code` has 6 bytes, from
// byte 0 of the record on.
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
  // Size of the record, block or row in bytes. 0 if there is none, as for the rows of a register without rows.
  std::int32_t size = 0;
  // Rows have a list of fields for each kind of row. Records and settings blocks have a single list.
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
  bool ofScript = false; // defined by a user's script, so it is unknown when the company is opened
  bool inKeys = false;   // the records are stored only in the indexes
  BytesLayout fixed, rows;
  std::vector<KeyLayout> keys;

  friend bool operator==(const Layout &, const Layout &) = default;
};

Layout LayoutOf(const RecordDesc &record);
Layout LayoutOf(const BlockDesc &block);
// Notes that this register or settings block is not part of the program, but was added by a script of the user.
void NoteOfScript(bool isBlock, std::int16_t number);
bool IsOfScript(bool isBlock, std::int16_t number);
std::vector<Layout> AllLayouts(const Language &language);

std::string LayoutText(const Layout &layout);            // one line, without a line break
std::optional<Layout> ReadLayout(std::string_view line); // nothing if the line is not valid

// Whether records stored with the layout `before` can still be read with `now`: all fields are still there, and none
// has moved, become shorter or got another type.
bool HasPlacesOf(const Layout &now, const Layout &before);

// The language file describes the registers and their fields. Returns a checksum of the fields' positions: the program
// was compiled for one set of positions and works only with these (registers/layoutmark.h).
std::uint32_t LayoutMark(const Language &language);
// Returns a checksum of any text. LayoutMark calls this with the lines of all layouts.
std::uint32_t MarkOf(std::string_view layouts);
