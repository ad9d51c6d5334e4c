// Payment references: the number that is quoted with a payment, so that the bank can tell which invoice it is for. Its
// last character is a check digit, which finds most mistakes in typing.
#pragma once

#include "core/text.h"

// Of a customer invoice, as the settings want it, in groups of five: `123 40000 05676`. Empty when they want none, or the
// code of the customer is too long for it.
Str<30> PaymentReference(std::int32_t invoice, std::string_view customer);

// Blanks between the digits do not count, anything else is a mistake. No reference at all is valid.
bool IsValidCheckDigit731(std::string_view reference);        // Finland
bool IsValidCheckDigitMod10Mod11(std::string_view reference); // Norway, where either way is in use

// With a zero for every letter: nobody can quote one, and the digits behind it keep their places.
std::string OnlyDigits(std::string_view reference);

char UpToNextTen(int sum);                     // the digit that a weighted sum lacks
char CheckDigit731(std::string_view digits);   // weighted 7, 3, 1 from the right
char CheckDigitMod10(std::string_view digits); // weighted 2, 1 from the right, by the digits of the products
str255
BankAccountTo14Digits(std::string_view account); // a Finnish account as machines read it: 123456-785 is 12345600000785
