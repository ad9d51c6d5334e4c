// The home currency, in which the company keeps its books. In records, an empty currency field means home currency. In
// a payment file or anything else that is sent to others, the currency has to be named.
#pragma once

#include <cstdint>
#include <string_view>

std::string_view CurrencyOfCountry(); // empty if the currency of the country is not known

// The currency in which the company keeps its books. Empty if it is not known.
std::string_view HomeCurrency();

// Whether the stored exchange rates are based on the currency of this country.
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
