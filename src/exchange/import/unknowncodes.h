// Finds codes in imported records that do not exist, such as unknown payment terms. The codes are looked up at the end
// of the import, when everything in the file is stored. A code is valid if a user could choose it for the same field in
// a window.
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

  struct Place { // a field with a code, in the record or its rows
    std::int32_t offset;
    std::int16_t rowKind;    // 0: a field of the record itself, not of its rows
    std::int16_t kindOffset; // where a row stores its kind; -1: all rows are of one kind
    bool isList;
    Codes *codes;
  };
  struct Caption {
    int pick; // number of the window in which users choose this code
    std::string text;
    auto operator<=>(const Caption &) const = default;
  };

  const std::vector<Place> &placesIn(Register number);

  std::map<Register, std::vector<Place>> places_;
  std::map<Caption, Codes> used_;
};
