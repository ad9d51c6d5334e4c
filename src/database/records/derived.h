// Derived registers: the program makes their records from documents. Users cannot enter any.
#pragma once

#include "registers/traits.h"

#include <algorithm>

inline bool IsDerivedRegister(Register number) { return std::ranges::count(RegisterTrait::derived, number) > 0; }
