// Payment references: the number that is quoted with a payment, so that the bank can tell which invoice it is for. Its
// last character is a check digit, which finds most mistakes in typing.
#pragma once

#include "core/text.h"

// Of a customer invoice, as the settings want it, in groups of five: `123 40000 05676`. Empty when they want none, or the
// code of the customer is too long for it. In Norway it is the KID.
Str<30> PaymentReference(std::int32_t invoice, std::string_view customer);
std::string InGroupsOfFive(std::string_view reference);

// The number of a payment form that machines read, in Norway the KID: digits, of which a letter is 0, and a check digit.
// The short form has six digits of the invoice, with zeros behind a shorter number.
enum class KidForm { shortOne, longOne };
std::string KidWithoutCheckDigit(std::int32_t invoice, std::string_view customer, KidForm form);
std::string Kid(std::int32_t invoice, std::string_view customer); // as the settings want it

// Blanks between the digits do not count, anything else is a mistake. No reference at all is valid.
bool IsValidCheckDigit731(std::string_view reference);        // Finland
bool IsValidCheckDigitMod10Mod11(std::string_view reference); // Norway, where either way is in use

// With a zero for every letter: nobody can quote one, and the digits behind it keep their places.
std::string OnlyDigits(std::string_view reference);
std::string ZeroFilled(std::string_view text, std::size_t width); // in front, to at least that width

char UpToNextTen(int sum);                     // the digit that a weighted sum lacks
char CheckDigit731(std::string_view digits);   // weighted 7, 3, 1 from the right
char CheckDigitMod10(std::string_view digits); // weighted 2, 1 from the right, by the digits of the products

// ---- bank accounts --------------------------------------------------------------------------------------------------

// The one in a text such as `Swedbank EE38 2200 2210 2014 5685`, without its blanks. Empty when there is none.
std::string IbanIn(std::string_view text);
// A Finnish account as machines read it: 123456-785 and FI21 1234 5600 0007 85 are 12345600000785. An IBAN of another
// country stays as it is.
str255 BankAccountTo14Digits(std::string_view account);
