// What a report was asked for, as its pages tell it at their top: ranges, periods, choices.
#pragma once

#include "registers/RcVc.h"

#include <array>

// Into the header that is being written, from its second line on.
void SelectionSummaryLines(const RcVc &spec);

// The codes of a text with commas, in order; empty ones at the end.
using CodeList = std::array<Str<5>, 10>;
CodeList ParseCodeList(std::string_view text);
bool CodeListContainsAll(const CodeList &wanted, std::string_view text);
