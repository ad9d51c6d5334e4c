// What no record may hold, whatever its register: an amount of 10^13 or more, or a negative exchange rate.
//
// An m4val can hold amounts up to 10^21. The room above the limit is for totals and balances of stored amounts.
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"

#include <optional>

bool IsTooLarge(const m4val &amount);

struct PassedLimit {
  int message;
  int offset;   // of the field, in the record or its row
  int row = -1; // -1: a field of the record itself
};
std::optional<PassedLimit> FindPassedLimit(Register number, const void *record); // the rows are searched first

int CheckLimits(Register number, const void *record); // 0, or -1 after showing a message
