// The registers that nobody types: the rules make them from the documents.
#pragma once

#include "definitions/descriptions.h"

#include <algorithm>

inline bool IsDerivedRegister(Register number) {
  static constexpr std::string_view names[] = {
      "AccIndexVc",   "BalanceVc",      "CustHistVc", "CustItemStatVc", "CustStatVc", "FifoVc",
      "ItemStatVc",   "ItemStatusVc",   "ObjIndexVc", "OpenInvVc",      "PersHistVc", "ProjCostVc",
      "SerialHistVc", "SerialStatusVc", "SuppHistVc", "SuppStatVc",     "TimeEntryVc"};
  return std::ranges::find(names, DescribeRecord(number).variable) != std::end(names);
}
