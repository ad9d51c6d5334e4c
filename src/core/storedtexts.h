// Amounts that are stored as texts: surcharges, interest rates, formulas. When such a text was typed, the company may
// have had another decimal separator than today.
//
//   percent = StoredAmount(invoice.IntRate);
//   row.AddOn = TextToStore(row.AddOn);
#pragma once

#include "core/m4val.h"
#include "core/text.h"

// Reads an amount that may have been typed with another decimal separator than the company has now. Returns a blank
// value if the text has no digit.
m4val StoredAmount(std::string_view text);

// Returns the length of the number at the beginning of a formula: 4 for `1500*2`, and 0 if there is no number.
std::size_t StoredNumberLength(std::string_view text);

// Removes thousands separators: `1.234,50` becomes `1234,50`. So the only separator in a stored number is the decimal
// one, and StoredAmount reads it correctly even if the company changes its number format.
str255 TextToStore(std::string_view text);
