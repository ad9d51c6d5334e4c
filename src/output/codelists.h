// Lists of codes that are typed with commas between them.
#pragma once

#include "core/text.h"

#include <array>

using CodeList = std::array<Str<5>, 10>; // sorted; unused places are empty and at the end
CodeList ParseCodeList(std::string_view text);
bool CodeListContainsAll(const CodeList &wanted, std::string_view text);
