// Where the fields of records, settings and rows lie, as a text that a company's file keeps (docs/database-file.md):
//
//   register 5 InvoiceVc 1396:ndt22hd 408:it22a SerNr=4:0+4 InvDate=10:4+6,0+4
//
// It has no names of fields, which can be changed at any time.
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

// Of a record, a block or a row.
struct BytesLayout {
  std::int32_t size = 0;                       // 0: there are none
  std::vector<std::vector<StoredField>> kinds; // of rows; everything else has one

  friend bool operator==(const BytesLayout &, const BytesLayout &) = default;
};

struct KeyLayout {
  std::string name;
  std::int32_t length = 0; // of an entry's key
  std::string fields;      // their places and sizes in the record
  bool isWhole = true;     // every record that belongs there has its entry

  friend bool operator==(const KeyLayout &, const KeyLayout &) = default;
};

struct Layout {
  bool isBlock = false;
  std::int16_t number = 0;
  std::string name;
  bool ofScript = false; // a user's script describes it, after the company was opened
  bool inKeys = false;   // a register whose records live whole inside their keys
  BytesLayout fixed, rows;
  std::vector<KeyLayout> keys;

  friend bool operator==(const Layout &, const Layout &) = default;
};

Layout LayoutOf(const RecordDesc &record);
Layout LayoutOf(const BlockDesc &block);
// That a user's script describes it: its next layouts tell so.
void NoteOfScript(bool isBlock, std::int16_t number);
bool IsOfScript(bool isBlock, std::int16_t number);
std::vector<Layout> AllLayouts(const Language &language);

std::string LayoutText(const Layout &layout);            // a line, without its end
std::optional<Layout> ReadLayout(std::string_view line); // none: it is not understood

// Whether all that was stored in the one way has its place in the other: fields may have come behind the others or into the
// gaps between them, and texts may have become longer where nothing had to move.
bool HasPlacesOf(const Layout &now, const Layout &before);

// Differs for languages whose records do not lie alike. Rules are compiled for one layout, that of
// "registers/layoutmark.h", and would write outside the records of another.
std::uint32_t LayoutMark(const Language &language);
std::uint32_t MarkOf(std::string_view layouts); // of the lines of all
