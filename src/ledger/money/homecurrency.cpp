#include "ledger/money/homecurrency.h"

#include "blocks/CurrencyBlock.h"
#include "database/records/records.h"
#include "database/records/route.h"
#include "database/records/session.h"
#include "definitions/needs.h"
#include "registers/ExchRateVc.h"
#include "values/Country.h"

#include <algorithm>
#include <optional>
#include <tuple>

namespace {

m4val NewestRate(std::string_view currency) {
  const auto newest = FindLast(ExchRateVc::By::CurncyCode, currency);
  return newest ? newest->ExchRate : m4val::blank();
}
// Exchange rates are for 100 units, so home currency has the rate 100, or none.
bool IsWorth100(const m4val &rate) { return rate.isZero() || rate == 100; }

std::string_view CurrencyOf(std::int16_t country) {
  switch (country) {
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

std::string_view LookUpHomeCurrency() {
  if (const std::string_view own = CurrencyOfCountry(); !own.empty() && IsWorth100(NewestRate(own))) return own;
  // An exchange rate is the value of 100 units in home currency. So home currency itself has the rate 100.
  std::string_view home;
  for (const CurrencyBlock &currency : SettingsRows<CurrencyBlock>()) {
    if (NewestRate(currency.CurrencyCode) != 100) continue;
    if (!home.empty()) return {};
    home = currency.CurrencyCode;
  }
  return home;
}

} // namespace

std::string_view CurrencyOfCountry() { return CurrencyOf(GetCountryCode()); }

// Printed documents call this for each of their rows. A client would have to ask its server each time. So it remembers
// the answer until it stores a record or changes to another company.
std::string_view HomeCurrency() {
  if (!IsClient()) return LookUpHomeCurrency();
  static Str<5> home;
  static std::optional<std::tuple<std::uint32_t, std::int16_t, std::int16_t>> asked;
  if (const std::tuple now{storeCount, compnr, GetCountryCode()}; asked != now) {
    home = LookUpHomeCurrency();
    asked = now;
  }
  return home;
}

bool FitsExchangeRates(std::int16_t country) {
  if (CountRecords(ExchRateVc::number) == 0) return true;
  const auto isWorth100 = [](const CurrencyBlock &currency) { return NewestRate(currency.CurrencyCode) == 100; };
  const std::string_view own = CurrencyOf(country);
  if (own.empty()) return std::ranges::any_of(SettingsRows<CurrencyBlock>(), isWorth100);
  // Home currency has the rate 100. The krona may also have none: the rates of a new company are in kronor.
  const m4val rate = NewestRate(own);
  return rate.isZero() ? country == Country::sweden : rate == 100;
}
