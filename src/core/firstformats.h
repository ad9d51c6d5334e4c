// The formats of dates and numbers that are used until a company is open.
#pragma once

#include "core/date.h"

constexpr FormatSettings FirstFormats = {
    .dateSeparator = "-", .dateOrder = 2, .fourDigitYear = 1, .dayWidth = 1, .monthWidth = 1};
