// The layouts (places and sizes of fields) with which the records and settings in the file were written.
//
// The file has them as a text, in a settings block of its own (docs/database-file.md). Each version has the layout that
// was in force when it was stored, which is found by its seqnr.
#pragma once

#include "definitions/layouts.h"

#include <cstdint>
#include <vector>

constexpr BlockNumber LayoutsBlock = 0; // stores the layouts; settings blocks of the language have other numbers

struct StoredLayout {
  Layout layout;
  std::int32_t since = 0; // versions with a higher seqnr have this layout
  bool former = false;    // no version in use has this layout any more
};

class StoredLayouts {
public:
  // Reads the text of the block. Returns nothing if it cannot be understood.
  static std::optional<StoredLayouts> read(std::string_view text);
  // The layouts of old files, which do not store any.
  static const StoredLayouts &first();
  std::string text() const;

  StoredLayout *newest(bool isBlock, std::int16_t number);
  // The layout of a version that is in use. Null: the file does not have it.
  const StoredLayout *ofVersion(bool isBlock, std::int16_t number, std::int32_t seqnr) const;
  // The layout of any version, in use or not. An import may have given a version an older seqnr, so its
  // length is compared, too.
  const StoredLayout *ofAnyVersion(bool isBlock, std::int16_t number, std::int32_t seqnr,
                                   const std::vector<std::uint8_t> &data) const;
  bool unfinished() const; // some versions in use still have an older layout

  std::uint32_t order;           // a checksum of the order in which the keys sort letters
  std::vector<StoredLayout> all; // of all registers and blocks; the layouts of each from the oldest to the newest
};

std::uint32_t OrderOfLetters(); // the checksum for the program's language

// Converts the data of a version to a newer layout. New fields are empty.
std::vector<std::uint8_t> Widened(const std::vector<std::uint8_t> &data, const Layout &from, const Layout &to);
