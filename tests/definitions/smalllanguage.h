// A small language with one example of everything, for tests that do not need the sources in language/.
#pragma once

#include "definitions/language.h"

namespace small {

constexpr Register items = 3, // a simple register
    orders = 10;              // with rows of two kinds
constexpr BlockNumber numbers = 5, rates = 7;
constexpr int colours = 4; // number of a value list

Language SmallLanguage();

} // namespace small
