// Amounts of money that another program may have meant otherwise: where the comma parts off decimals, 1,250 is 1.25.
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
  // With their lines. A column that also has 0,500 or 1234,500 does write three decimals.
  NameList list() const;

private:
  struct Amount {
    const FieldDesc *column;
    std::string name;
  };
  std::vector<Amount> amounts_;
  std::set<const FieldDesc *> withThreeDecimals_;
};
