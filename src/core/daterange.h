// From one day to another, both included.
#pragma once

#include "core/date.h"

struct DateRange {
  tLongDate first, last;
};
