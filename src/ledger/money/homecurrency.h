// The home currency, in which the company keeps its books. In records, an empty currency field means home currency. In
// a payment file or anything else that is sent to others, the currency has to be named.
#pragma once

#include <cstdint>
#include <string_view>

std::string_view CurrencyOfCountry(); // empty where the company's country is not known

// Usually the currency of the company's country. But some companies keep their books in another one. Then "Exchange
// rates" has the rate 100 for that currency, and another rate for the country's own. Empty if no currency, or more than
// one, has the rate 100.
std::string_view HomeCurrency();

// Whether "Exchange rates" suits a company in this country: the country's own currency must have the rate 100. For an
// unknown country any currency with the rate 100 is enough.
bool FitsExchangeRates(std::int16_t country);

// If true, amounts in home currency can be sent to a bank of the country without conversion.
inline bool IsKeptInCurrencyOfCountry() { return HomeCurrency() == CurrencyOfCountry(); }

inline std::string_view CurrencyOrHome(std::string_view currency) {
  return currency.empty() ? HomeCurrency() : currency;
}
inline bool IsForeign(std::string_view currency) { return !currency.empty() && currency != HomeCurrency(); }
// Home currency can be stored as an empty code or by its own code, such as SEK. Both are the same currency.
inline bool IsSameCurrency(std::string_view one, std::string_view other) {
  return one == other || (!IsForeign(one) && !IsForeign(other));
}
