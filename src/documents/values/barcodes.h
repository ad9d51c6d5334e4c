// Bar codes and machine-readable lines. A bar code is printed as a text in a face that draws its characters as bars.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "core/text.h"

str255 Code39Text(std::string_view code); // between asterisks; empty for no code

// Fifteen characters: "." at both ends and "-" in the middle for the guards; in the left half "0" to "9" for digits of set
// A and "@" to "I" for those of set B; in the right half "a" to "j". The first digit is told by the order of the sets.
// Up to 12 digits are filled with zeros and get their check digit, 13 are taken as they are. Empty for anything else.
str255 Ean13Text(std::string_view code);

// Code 128 has symbols with the values 0 to 105; faces on machines of the other platform keep them at other characters.
char Code128Char(int value);                 // a blank for no symbol
str255 Code128Text(std::string_view digits); // in set C: start, a symbol for each pair, check symbol, two for the stop

// What a Finnish bank reads from an invoice. Empty without an account, for a negative total, and for a reference that is
// not made of digits.
str255 BankBarCode(std::string_view account, const m4val &total, std::string_view reference, const tLongDate &due);

// The line at the foot of a payment form: its number (Kid in ledger/money/paymentreferences.h) and a mark for the kind of
// its check digit.
str255 OcrLine(std::string_view customer, std::int32_t invoice);

str255 OrderReference(std::int32_t order); // "929", the number and a check digit, in groups of three
