// Whether a field can store everything in a text. Str2Field itself never reports a mistake: it reads "1.234,5" as
// 1.234, "two" as an empty amount, and 15.13.2026 as some other day.
#pragma once

#include "definitions/fieldtypes.h"

enum class DateForm {
  typed, // by a user: month and year may be missing, and 31 means the last day of any month
  whole, // day, month and year, as files have them
};
bool TakesWholeText(FieldType type, int length, std::string_view text, DateForm dates);
