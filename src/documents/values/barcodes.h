// Bar codes and machine-readable lines. A bar code is printed as a text, in a font whose characters are bars.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "core/text.h"

str255 Code39Text(std::string_view code); // the code between two asterisks; empty if `code` is empty

// Converts up to 13 digits to the 15 characters that print an EAN-13 bar code in its font. Fewer than 13 digits are
// filled up with zeros, and get a check digit. Returns an empty text for anything else.
//
// In this font, "." and "-" are the long bars at the ends and in the middle. The last six digits are printed as "a" to
// "j". The six digits before them are printed as "0" to "9" or as "@" to "I", which have other bars for the same
// digits. The first of the 13 digits is not printed itself: it decides which of the six are printed as "@" to "I".
str255 Ean13Text(std::string_view code);

// A Code 128 bar code consists of symbols with the values 0 to 105. Returns the character that prints a symbol in the
// bar code font. The font has other characters on other platforms, so this depends on the machine that prints.
char Code128Char(int value);                 // a blank if there is no such symbol
str255 Code128Text(std::string_view digits); // with start, check and stop symbols; one symbol for two digits

// The bar code that Finnish banks read from an invoice. It is empty if the company has no account number, if the total
// is negative, or if the reference does not consist of digits.
str255 BankBarCode(std::string_view account, const m4val &total, std::string_view reference, const tLongDate &due);

// The line that a bank reads at the foot of a payment form: the payment reference, and ">" or "<" for the kind of its
// check digit. The function Kid in ledger/money/paymentreferences.h makes the reference.
str255 OcrLine(std::string_view customer, std::int32_t invoice);

str255 OrderReference(std::int32_t order); // "929", the number and a check digit, in groups of three
