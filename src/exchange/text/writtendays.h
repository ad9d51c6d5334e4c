// Days in files that do not tell in which order they write them.
#pragma once

#include "core/date.h"

#include <optional>

// In the order of the company; a year of four digits in front always means year, month, day. Nothing: there is no such day.
std::optional<tLongDate> ReadWrittenDay(std::string_view text);

// In files of banks, whatever the order of the company: the year comes first, or the day. Where both can be read, the day
// nearer to today is meant.
std::optional<tLongDate> ReadDayOfBank(std::string_view text);

// It is a day only with the month in another place. Then the whole file may be written like that, also where both can be
// read.
bool IsInOtherOrder(std::string_view text);
