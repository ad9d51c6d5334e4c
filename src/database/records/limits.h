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
// Looks for an amount that is too large or an exchange rate that is negative. Returns nothing if the record has
// neither.
std::optional<PassedLimit> FindPassedLimit(Register number, const void *record);

// Refuses a record in which an amount is too large or an exchange rate is negative: shows a message and returns -1.
// Returns 0 for all other records.
int CheckLimits(Register number, const void *record);
