// What no record may hold, whatever its register: an amount of 10^13 or more, or a negative exchange rate.
//
// An m4val ends at 10^21. The room between the two is for the totals and balances that are made of stored amounts.
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"

#include <optional>

bool IsTooLarge(const m4val &amount);

struct PassedLimit {
  int message;
  int offset;   // of the field, in the record or its row
  int row = -1; // none
};
std::optional<PassedLimit> FindPassedLimit(Register number, const void *record); // the first one

int CheckLimits(Register number, const void *record); // as a check does: 0, or -1 when the user has been told
