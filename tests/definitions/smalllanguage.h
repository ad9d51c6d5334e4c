// A language with one of everything, to test the room without the sources in language/.
#pragma once

#include "definitions/language.h"

namespace small {

constexpr Register items = 3, // a plain one
    orders = 10;              // with rows of two kinds
constexpr BlockNumber numbers = 5, rates = 7;
constexpr int colours = 4; // value list

Language SmallLanguage();

} // namespace small
