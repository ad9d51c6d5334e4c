// The registers that nobody types: the rules make them from the documents.
#pragma once

#include "registers/traits.h"

#include <algorithm>

inline bool IsDerivedRegister(Register number) { return std::ranges::count(RegisterTrait::derived, number) > 0; }
