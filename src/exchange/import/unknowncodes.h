// Codes in imported records that nothing has, such as payment terms, classes and depreciation models. What a code belongs to
// tells the window from which people choose it. They are looked up when all of the file has come.
#pragma once

#include "definitions/descriptions.h"

#include <map>
#include <string>
#include <unordered_set>
#include <vector>

class UnknownCodes {
public:
  void add(Register number, const void *record);
  void tell() const;

private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  using Codes = std::unordered_set<std::string, Hash, std::equal_to<>>;

  struct Place { // of a code, in the record or its rows
    std::int32_t offset;
    std::int16_t rowKind;    // 0: not in rows
    std::int16_t kindOffset; // where a row tells its kind, -1: there is only one
    bool isList;
    Codes *codes;
  };
  struct Caption {
    int pick; // class of the window to choose from
    std::string text;
    auto operator<=>(const Caption &) const = default;
  };

  const std::vector<Place> &placesIn(Register number);

  std::map<Register, std::vector<Place>> places_;
  std::map<Caption, Codes> used_;
};
