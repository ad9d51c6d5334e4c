// Whether a field takes all that a text says. Reading never fails: of "1.234,5" it takes 1.234, of "two" nothing, and of
// 15.13.2026 some other day.
#pragma once

#include "definitions/fieldtypes.h"

enum class DateForm {
  typed, // a day alone, or one without its year; 31 is the last day of every month
  whole, // day, month and year, as files have them
};
bool TakesWholeText(FieldType type, int length, std::string_view text, DateForm dates);
