// What the definitions need of the rooms above them. They define these functions; tests/support/needs.cpp does
// where they are not linked.
#pragma once

#include "core/m4val.h"

std::int16_t GetCountryCode(); // of the company
