// Names for a message at the end of a long job, such as the documents that it has left out: the first few in their order,
// and how many there are in all when they are more.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class NameList {
public:
  explicit NameList(int most = 10) : most_(most) {}

  void add(std::string_view name) {
    if (count_++ < most_) list_ += (list_.empty() ? "" : ", ") + std::string(name);
  }
  void add(std::int64_t number) { add(std::to_string(number)); }

  bool empty() const { return count_ == 0; }
  std::string text() const { return count_ <= most_ ? list_ : list_ + " ... (" + std::to_string(count_) + ")"; }

private:
  int most_;
  std::string list_;
  int count_ = 0;
};
