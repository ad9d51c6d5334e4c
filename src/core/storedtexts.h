// Amounts that are stored as texts: surcharges, interest rates, formulas. When such a text was typed, the company may
// have had another decimal separator than today.
//
//   percent = StoredAmount(invoice.IntRate);
//   row.AddOn = TextToStore(row.AddOn);
#pragma once

#include "core/m4val.h"
#include "core/text.h"

// Reads an amount that may have been typed with another decimal separator than the company has now. The last point or
// comma is taken for the decimal separator: 1.234,5 is 1234.5. There are two exceptions: if it occurs twice, as in
// 1.234.567, or if it is the company's thousands separator and three digits follow, it separates thousands. Returns a
// blank value if the text has no digit.
m4val StoredAmount(std::string_view text);

// For formulas: how many characters at the beginning of the text belong to a number; 0 when the text does not begin
// with a number.
std::size_t StoredNumberLength(std::string_view text);

// Rewrites the numbers in a text before it is stored, so that StoredAmount always reads the same values: removes
// thousands separators, and writes 24,500 as 24,5000, which cannot be taken for 24500.
str255 TextToStore(std::string_view text);
