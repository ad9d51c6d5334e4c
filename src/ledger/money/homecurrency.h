// The currency of the company's country. Records leave it empty; what goes to others has to name it.
#pragma once

#include "definitions/needs.h"
#include "values/Country.h"

#include <string_view>

// Empty where the country is not known.
inline std::string_view HomeCurrency() {
  switch (GetCountryCode()) {
  case Country::sweden: return "SEK";
  case Country::denmark: return "DKK";
  case Country::norway: return "NOK";
  case Country::iceland: return "ISK";
  case Country::poland: return "PLN";
  case Country::hungary: return "HUF";
  case Country::finland:
  case Country::estonia:
  case Country::latvia:
  case Country::lithuania: return "EUR";
  default: return {};
  }
}

inline bool IsForeign(std::string_view currency) { return !currency.empty() && currency != HomeCurrency(); }
