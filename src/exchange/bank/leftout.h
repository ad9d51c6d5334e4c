// What an export could not put into its file, and why. The user is told all of it in one message at the end.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace bank {

class LeftOut {
public:
  // Reasons are texts of the language (texts/BankFiles.h). Rows count from 0.
  void add(int reason, std::int32_t document, int row = -1);
  void add(const LeftOut &more);

  bool empty() const { return names_.empty(); }
  void tell(int message) const;            // as a failure of the run; nothing when it is empty
  void tellWithoutFile(int message) const; // when there was nothing else to write

private:
  std::map<int, std::vector<std::string>> names_; // by reason
};

} // namespace bank
