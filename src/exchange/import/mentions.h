// What an import names to its user at the end, such as the lines that it could not read.
#pragma once

#include "database/records/imports.h"

#include <string>

// The first few in their order, and how many there are in all when they are more.
class Mentions {
public:
  void add(std::string_view name) {
    if (count_++ < most) list_ += (list_.empty() ? "" : ", ") + std::string(name);
  }
  void add(std::int64_t number) { add(std::to_string(number)); }

  void tell(int message) const { // nothing when there are none
    if (count_) TellAtImportEnd(message, count_ <= most ? list_ : list_ + " ... (" + std::to_string(count_) + ")");
  }

private:
  static constexpr int most = 10;
  std::string list_;
  int count_ = 0;
};

inline void TellCount(int message, int count) {
  if (count) TellAtImportEnd(message, std::to_string(count));
}
