// Layouts: the positions and sizes of the fields in stored records and settings.
//
// A newer program may have more fields than the one that stored a record. So the file has a list of all layouts that
// were ever used, as a text (docs/database-file.md). The `seqnr` of a record shows which layout it has.
#pragma once

#include "definitions/layouts.h"

#include <cstdint>
#include <vector>

// The list of layouts is stored like settings, with this number; real settings have higher ones.
constexpr BlockNumber LayoutsBlock = 0;

struct StoredLayout {
  Layout layout;
  std::int32_t since = 0; // records that were stored after this sequence number have this layout
  // True if no record has this layout any more. It is kept to recover old copies of records from a damaged file.
  bool former = false;
};

class StoredLayouts {
public:
  // Reads the list from its text. Returns nothing if the text has an error.
  static std::optional<StoredLayouts> read(std::string_view text);
  // The layouts of old database files. These do not contain a list of their layouts, as newer files do.
  static const StoredLayouts &first();
  std::string text() const;

  StoredLayout *newest(bool isBlock, std::int16_t number);
  // Returns the layout that a record has in the file. Its sequence number `seqnr` shows when the record was stored, and
  // so which layout was in use then. Null: the register has no layout.
  const StoredLayout *ofVersion(bool isBlock, std::int16_t number, std::int32_t seqnr) const;
  // For reading a damaged file: also finds the layouts of old and deleted records.
  const StoredLayout *ofAnyVersion(bool isBlock, std::int16_t number, std::int32_t seqnr,
                                   const std::vector<std::uint8_t> &data) const;
  bool unfinished() const; // whether some records still have to be converted to the newest layout

  std::uint32_t order;           // a checksum of the alphabetical order in which the keys are sorted
  std::vector<StoredLayout> all; // of all registers and settings; for each of them, the oldest layout comes first
};

std::uint32_t OrderOfLetters(); // checksum of the alphabetical order that this program uses

// Converts a stored record from an older layout to a newer one. New fields are empty.
std::vector<std::uint8_t> Widened(const std::vector<std::uint8_t> &data, const Layout &from, const Layout &to);
