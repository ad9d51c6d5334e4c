// TakesWholeText checks whether a field can store a text without losing or changing anything. Str2Field stores any text
// without an error: "1.234,5" as 1.234, "two" as an empty amount, and 15.13.2026 as some other day.
#pragma once

#include "definitions/fieldtypes.h"

enum class DateForm {
  typed, // typed by a user: month and year may be missing, and 31 means the last day of any month
  whole, // the text must have day, month and year
};
bool TakesWholeText(FieldType type, int length, std::string_view text, DateForm dates);
