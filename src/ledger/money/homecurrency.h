// The currency in which the company keeps its books. Records leave it empty; what goes to others has to name it.
#pragma once

#include <cstdint>
#include <string_view>

std::string_view CurrencyOfCountry(); // empty where the company's country is not known

// That of the country, unless "Exchange rates" counts it in another one, or the country is not known. Then it is the one
// currency that is worth 100 there; empty when that is not exactly one.
std::string_view HomeCurrency();

// False where a company of the country would count its own currency in another one. Of a country that is not known, some
// currency has to be worth 100.
bool FitsExchangeRates(std::int16_t country);

// Amounts without a currency may be handed to a bank of the country as they are.
inline bool IsKeptInCurrencyOfCountry() { return HomeCurrency() == CurrencyOfCountry(); }

inline std::string_view CurrencyOrHome(std::string_view currency) {
  return currency.empty() ? HomeCurrency() : currency;
}
inline bool IsForeign(std::string_view currency) { return !currency.empty() && currency != HomeCurrency(); }
// Records may name the home currency or leave it out.
inline bool IsSameCurrency(std::string_view one, std::string_view other) {
  return one == other || (!IsForeign(one) && !IsForeign(other));
}
