// Bar codes and machine-readable lines. A bar code is printed as a text, in a font whose characters are bars.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "core/text.h"

str255 Code39Text(std::string_view code); // between asterisks; empty for no code

// Returns the 15 characters of an EAN-13 code. The guard bars are "." at both ends and "-" in the middle. In the left
// half, digits of set A are "0" to "9", and digits of set B "@" to "I". In the right half, digits are "a" to "j". The
// first digit has no bars: it follows from the order of the sets. Up to 12 digits are filled up with zeros and get a
// check digit. 13 digits are taken as they are. For any other text, the result is empty.
str255 Ean13Text(std::string_view code);

// Code 128 has symbols with the values 0 to 105. Which character draws a symbol depends on the platform of the font.
char Code128Char(int value);                 // a blank if there is no such symbol
str255 Code128Text(std::string_view digits); // in set C: start, a symbol for two digits each, check symbol, stop

// The bar code that Finnish banks read from invoices. Empty without an account, for a negative total, and for a
// reference that does not consist of digits.
str255 BankBarCode(std::string_view account, const m4val &total, std::string_view reference, const tLongDate &due);

// The line at the foot of a payment form: the payment reference (Kid in ledger/money/paymentreferences.h), and a
// character that shows which kind of check digit it has.
str255 OcrLine(std::string_view customer, std::int32_t invoice);

str255 OrderReference(std::int32_t order); // "929", the number and a check digit, in groups of three
