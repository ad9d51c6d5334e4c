// Amounts, exchange rates and percentages.
//
// A rate is always given for 100: an exchange rate of 1050 means 10.50 in home currency for one unit, a VAT rate of 25
// means 25 percent. Results have 2 decimals, rounded half away from zero, unless it says otherwise.
#pragma once

#include "core/date.h"
#include "core/m4val.h"

// From a currency into home currency, or what a percentage of an amount is. A rate of zero or blank leaves the amount as
// it is. Decimals as in M4ValRound; cost prices have 5.
m4val MultiplyByRate(const m4val &amount, const m4val &rate, int decimals = 2);
inline m4val RateOr100(const m4val &rate) { return rate.isZero() ? 100 : rate; }
// From home currency into a currency.
m4val DivideByRate(const m4val &amount, const m4val &rate);
m4val AddPercent(const m4val &amount, const m4val &percent); // to 7 decimals

// Adds to what is open of an invoice in a currency. The answer is what that adds in home currency, at the rate of the
// invoice: the difference between before and after, so that the last part that is paid leaves no cent behind.
m4val ChangeOpen(m4val &open, const m4val &amount, const m4val &rate);

// Home currency for 100 units on that day: blank for home currency, 100 when no rate is known.
m4val GetExchangeRate(std::string_view currency, const tLongDate &date);

// An amount typed as text: "12.5%" is that part of the base, "12.5" is 12.5, nothing is blank. Discounts and surcharges
// are entered so.
m4val EvalPercentText(const m4val &base, std::string_view text);

// What one unit of a purchased item costs in home currency, to 5 decimals. Blank when nothing is known.
struct PurchasedUnit {
  std::string_view item;
  m4val price; // in a currency with the rate
  m4val rate;
  bool inclVat = false;               // the price contains VAT, which is no cost
  std::string_view addOn1, addOn2;    // surcharges, as for EvalPercentText
  m4val extraAmount = m4val::blank(); // home currency
};
m4val CalcCostPrice(const PurchasedUnit &unit);
