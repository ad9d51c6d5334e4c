// The home currency, in which the company keeps its books. Records leave their currency field empty for it. What is
// sent to others, such as a payment file, has to name it.
#pragma once

#include <cstdint>
#include <string_view>

std::string_view CurrencyOfCountry(); // empty where the company's country is not known

// The currency of the company's country. If the country is not known, or "Exchange rates" has a rate other than 100 for
// its currency, the home currency is the only currency with the rate 100. Empty if none or several have that rate.
std::string_view HomeCurrency();

// Whether "Exchange rates" suits a company in this country: the country's own currency must have the rate 100. For an
// unknown country it is enough that any currency has it.
bool FitsExchangeRates(std::int16_t country);

// If true, amounts in home currency can be sent to a bank of the country without conversion.
inline bool IsKeptInCurrencyOfCountry() { return HomeCurrency() == CurrencyOfCountry(); }

inline std::string_view CurrencyOrHome(std::string_view currency) {
  return currency.empty() ? HomeCurrency() : currency;
}
inline bool IsForeign(std::string_view currency) { return !currency.empty() && currency != HomeCurrency(); }
// Home currency is an empty code or its own code, such as SEK: records have the one or the other.
inline bool IsSameCurrency(std::string_view one, std::string_view other) {
  return one == other || (!IsForeign(one) && !IsForeign(other));
}
