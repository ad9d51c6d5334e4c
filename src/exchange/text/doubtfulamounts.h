// Finds amounts of money that may have been misread: with a decimal comma, 1,250 is read as 1.25, but the program that
// wrote the file may have meant 1250.
#pragma once

#include "core/namelist.h"
#include "definitions/descriptions.h"

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class DoubtfulAmounts {
public:
  void add(const FieldDesc &column, std::string_view text, std::int64_t line);
  // Lists amounts such as 1,250 with their lines: they may mean 1250 or 1.25. If a column also has amounts such as
  // 0,500 or 1234,500, the comma separates decimals there, and the amounts of the column are left out.
  NameList list() const;

private:
  struct Amount {
    const FieldDesc *column;
    std::string name;
  };
  std::vector<Amount> amounts_;
  std::set<const FieldDesc *> withThreeDecimals_;
};
