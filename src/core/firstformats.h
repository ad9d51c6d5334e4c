// How dates and numbers are written before a company tells it.
#pragma once

#include "core/date.h"

constexpr FormatSettings FirstFormats = {
    .dateSeparator = "-", .dateOrder = 2, .fourDigitYear = 1, .dayWidth = 1, .monthWidth = 1};
