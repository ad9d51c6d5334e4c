// Derived registers: the rules make their records from documents, and no user enters any.
#pragma once

#include "registers/traits.h"

#include <algorithm>

inline bool IsDerivedRegister(Register number) { return std::ranges::count(RegisterTrait::derived, number) > 0; }
