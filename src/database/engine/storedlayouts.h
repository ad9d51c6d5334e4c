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
  std::int32_t since = 0; // records with a higher seqnr have this layout
  bool former = false;    // only old copies of records still have this layout
};

class StoredLayouts {
public:
  // Reads the list from its text. Returns nothing if the text has an error.
  static std::optional<StoredLayouts> read(std::string_view text);
  // The layouts of old files, which do not have such a list.
  static const StoredLayouts &first();
  std::string text() const;

  StoredLayout *newest(bool isBlock, std::int16_t number);
  // The layout of an existing record. Returns null if the file does not have it.
  const StoredLayout *ofVersion(bool isBlock, std::int16_t number, std::int32_t seqnr) const;
  // The layout of any stored copy of a record, also an old or deleted one. An import may have given it the lower
  // `seqnr` of another file. So the layout is only accepted if the record has the right length for it.
  const StoredLayout *ofAnyVersion(bool isBlock, std::int16_t number, std::int32_t seqnr,
                                   const std::vector<std::uint8_t> &data) const;
  bool unfinished() const; // whether some records still have to be converted to the newest layout

  std::uint32_t order;           // a checksum of the alphabetical order in which the keys are sorted
  std::vector<StoredLayout> all; // of all registers and settings; for each of them, the oldest layout comes first
};

std::uint32_t OrderOfLetters(); // checksum of the alphabetical order that this program uses

// Converts a stored record from an older layout to a newer one. New fields are empty.
std::vector<std::uint8_t> Widened(const std::vector<std::uint8_t> &data, const Layout &from, const Layout &to);
