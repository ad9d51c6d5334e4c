// Bar codes and machine-readable lines. A bar code is printed as a text, in a font whose characters are bars.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "core/text.h"

str255 Code39Text(std::string_view code); // the code between two asterisks; empty if `code` is empty

// Returns the 15 characters that print up to 13 digits as an EAN-13 bar code. Returns an empty text for anything else.
str255 Ean13Text(std::string_view code);

// Returns the character that prints the symbol `value` of a Code 128 bar code, or a blank if it is not 0 to 105.
char Code128Char(int value);
str255 Code128Text(std::string_view digits); // with start, check and stop symbols; one symbol for two digits

// The bar code that Finnish banks read from an invoice. It is empty if the company has no account number, if the total
// is negative, or if the reference does not consist of digits.
str255 BankBarCode(std::string_view account, const m4val &total, std::string_view reference, const tLongDate &due);

// The line that a bank reads at the foot of a payment form: the payment reference, and ">" or "<" for the kind of its
// check digit. The function Kid in ledger/money/paymentreferences.h makes the reference.
str255 OcrLine(std::string_view customer, std::int32_t invoice);

// Makes a reference out of the order number: puts 929 before it and a check digit behind it.
str255 OrderReference(std::int32_t order);
