// What a report was asked for, as its pages tell it at their top: ranges, periods, choices.
#pragma once

#include "registers/RcVc.h"

#include <array>

// Into the header that is being written, from its second line on.
void SelectionSummaryLines(const RcVc &spec);

// Phrases that report bodies use too. Dates and numbers in them are coded (definitions/codedtexts.h).
str255 RangeSummaryText(std::string_view range);                        // of items
str255 LabelledTextLine(std::string_view itemGroup);                    // empty for none
str255 PeriodSummaryText(const tLongDate &start, const tLongDate &end); // and whether it is locked
str255 SerialRangeText(std::int32_t from, std::int32_t to);             // -1: open
str255 ResultLabelText(std::string_view department);
str255 ProjectRangeText(std::string_view range); // with the name of a single project

// The codes of a text with commas, in order; empty ones at the end.
using CodeList = std::array<Str<5>, 10>;
CodeList ParseCodeList(std::string_view text);
bool CodeListContainsAll(const CodeList &wanted, std::string_view text);
