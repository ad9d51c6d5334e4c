// Amounts that are stored as texts: surcharges, interest rates, formulas. The company may have changed its formats since
// they were typed.
//
//   percent = StoredAmount(invoice.IntRate);
//   row.AddOn = TextToStore(row.AddOn);
#pragma once

#include "core/m4val.h"
#include "core/text.h"

// The last point or comma begins the decimals, whatever today's formats say. Blanks and earlier separators are passed over.
// One that stands twice parts thousands, and so does today's thousands separator with three digits behind it. Blank
// without a digit.
m4val StoredAmount(std::string_view text);

// The characters of the number that the text begins with, for formulas; 0 when it begins with none.
std::size_t StoredNumberLength(std::string_view text);

// The same text with its numbers as they are to be stored: without separators of thousands, and so that they mean the same
// in all formats.
str255 TextToStore(std::string_view text);
