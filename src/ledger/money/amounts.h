// Amounts, exchange rates and percentages.
//
// A rate is always given for 100: an exchange rate of 1050 means 10.50 in home currency for one unit, a VAT rate of 25
// means 25 percent. Results have 2 decimals, rounded half away from zero, unless the function says otherwise.
#pragma once

#include "core/date.h"
#include "core/m4val.h"

// Returns `amount` * `rate` / 100, for exchange rates and percentages. A rate of 0 leaves the amount as it is. Cost
// prices need 5 decimals.
m4val MultiplyByRate(const m4val &amount, const m4val &rate, int decimals = 2);
inline m4val RateOr100(const m4val &rate) { return rate.isZero() ? 100 : rate; }
// Converts an amount from home currency into the currency whose rate is given.
m4val DivideByRate(const m4val &amount, const m4val &rate);
m4val AddPercent(const m4val &amount, const m4val &percent); // result has 7 decimals

// Adds `amount` to the open amount of an invoice. Returns by how much the open amount has changed in home currency.
m4val ChangeOpen(m4val &open, const m4val &amount, const m4val &rate);

// The exchange rate of a currency on a day: home currency for 100 units. Blank for an empty currency, which is home
// currency; 100 when no rate is known.
m4val GetExchangeRate(std::string_view currency, const tLongDate &date);

// An amount typed as text, as discounts and surcharges are: "12.5%" is 12.5 percent of `base`, "12.5" is the amount
// 12.5, and an empty text is blank.
m4val EvalPercentText(const m4val &base, std::string_view text);

// A purchased item whose cost is to be calculated. CalcCostPrice returns the cost of one unit in home currency, to 5
// decimals; blank if the price and all surcharges are empty.
struct PurchasedUnit {
  std::string_view item;
  m4val price; // in the currency of the purchase; `rate` is its exchange rate
  m4val rate;
  bool inclVat = false;               // the price contains VAT, which is no cost
  std::string_view addOn1, addOn2;    // surcharges: "12.5%" or an amount
  m4val extraAmount = m4val::blank(); // added to the cost, in home currency
};
m4val CalcCostPrice(const PurchasedUnit &unit);
