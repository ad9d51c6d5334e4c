// Payment references: the number that is quoted with a payment, so that the bank can tell which invoice it is for. Its
// last character is a check digit, which finds most mistakes in typing.
#pragma once

#include "core/text.h"

// The payment reference of a customer invoice in groups of five: `123 40000 05676`. The settings BankFileBlock decide
// what it consists of. Empty if the customer's code is too long for it. In Norway, returns Kid().
Str<30> PaymentReference(std::int32_t invoice, std::string_view customer);
std::string InGroupsOfFive(std::string_view reference);

// A payment reference in Norway is called KID. Its long form contains a code of the company.
enum class KidForm { shortOne, longOne };
std::string KidWithoutCheckDigit(std::int32_t invoice, std::string_view customer, KidForm form);
std::string Kid(std::int32_t invoice, std::string_view customer); // the whole payment reference, with its check digit

// Whether a payment reference ends with the right check digit. Blanks are ignored, and any other character that is no
// digit is an error. An empty reference is valid.
bool IsValidCheckDigit731(std::string_view reference);        // Finland
bool IsValidCheckDigitMod10Mod11(std::string_view reference); // Norway, which uses both methods

// Replaces every character that is no digit by 0. The digits keep their positions, as the parts of a payment reference
// have fixed positions.
std::string OnlyDigits(std::string_view reference);
std::string ZeroFilled(std::string_view text, std::size_t width); // adds zeros in front, up to `width` characters

char UpToNextTen(int sum);                     // what is missing up to the next multiple of 10: 3 for 17
char CheckDigit731(std::string_view digits);   // weighted 7, 3, 1 from the right
char CheckDigitMod10(std::string_view digits); // weighted 2, 1 from the right; sums up the digits of the products

// ---- bank accounts --------------------------------------------------------------------------------------------------

// The IBAN in a text such as `Swedbank EE38 2200 2210 2014 5685`, without its blanks. Empty when there is none.
std::string IbanIn(std::string_view text);
// A Finnish account as machines read it: 123456-785 and FI21 1234 5600 0007 85 are 12345600000785. An IBAN of another
// country is returned unchanged.
str255 BankAccountTo14Digits(std::string_view account);
