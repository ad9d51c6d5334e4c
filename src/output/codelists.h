// The codes of a text with commas.
#pragma once

#include "core/text.h"

#include <array>

using CodeList = std::array<Str<5>, 10>; // in order; empty ones at the end
CodeList ParseCodeList(std::string_view text);
bool CodeListContainsAll(const CodeList &wanted, std::string_view text);
