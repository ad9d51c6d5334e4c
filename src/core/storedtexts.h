// Amounts that are stored as texts: surcharges, interest rates, formulas. Such a text may have been typed with other
// format settings than the company has now.
//
//   percent = StoredAmount(invoice.IntRate);
//   row.AddOn = TextToStore(row.AddOn);
#pragma once

#include "core/m4val.h"
#include "core/text.h"

// Reads an amount whatever the format settings are now. The last point or comma starts the decimals; blanks and earlier
// separators are skipped. Two exceptions: a separator that occurs twice groups thousands, and so does the current
// thousands separator when three digits follow it. Blank when the text has no digit.
m4val StoredAmount(std::string_view text);

// For formulas: how many characters at the beginning of the text belong to a number; 0 when the text does not begin
// with a number.
std::size_t StoredNumberLength(std::string_view text);

// Rewrites the numbers in the text so that StoredAmount reads the same values whatever the format settings are: removes
// thousands separators, and writes 24,500 as 24,5000.
str255 TextToStore(std::string_view text);
