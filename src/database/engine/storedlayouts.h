// What the company's file tells of the layouts that its records and settings were written with.
//
// It has them in a settings block of its own, as a text (docs/database-file.md). A version lies as the latest layout
// says that was in force when it was stored: its seqnr tells.
#pragma once

#include "definitions/layouts.h"

#include <cstdint>
#include <vector>

constexpr BlockNumber LayoutsBlock = 0; // no block of the language has that number

struct StoredLayout {
  Layout layout;
  std::int32_t since = 0; // the seqnr before its first version
  bool former = false;    // only versions that are no longer in use lie so
};

class StoredLayouts {
public:
  // Of the text in the block. None: it is not understood.
  static std::optional<StoredLayouts> read(std::string_view text);
  // Of a file that has no such block.
  static const StoredLayouts &first();
  std::string text() const;

  StoredLayout *newest(bool isBlock, std::int16_t number);
  // How a version in use lies; null: nobody has told.
  const StoredLayout *ofVersion(bool isBlock, std::int16_t number, std::int32_t seqnr) const;
  // The same for any version. An import may have given it an older seqnr, so its length counts, too.
  const StoredLayout *ofAnyVersion(bool isBlock, std::int16_t number, std::int32_t seqnr,
                                   const std::vector<std::uint8_t> &data) const;
  bool unfinished() const; // versions in use lie in more than one way

  std::uint32_t order;           // a mark of the order of letters that the keys have
  std::vector<StoredLayout> all; // those of a register in the order in which they came
};

std::uint32_t OrderOfLetters(); // that of the program's language

// The data of a version as the newer layout has it: what is new is empty.
std::vector<std::uint8_t> Widened(const std::vector<std::uint8_t> &data, const Layout &from, const Layout &to);
