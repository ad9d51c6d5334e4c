// The rates that a currency has had. What an item costs at one of them has come with the item, whatever the rate of the
// document is now: nobody has typed it.
#pragma once

#include "database/records/records.h"
#include "registers/ExchRateVc.h"

#include <algorithm>
#include <vector>

class PastRates {
public:
  explicit PastRates(const Str<5> &currency) : currency_(currency) {}

  // `divide` brings a price in home currency into another one.
  bool haveMade(const m4val &price, const m4val &atHome, m4val (*divide)(const m4val &price, const m4val &rate)) {
    if (currency_.empty()) return false;
    read();
    return std::ranges::any_of(rates_, [&](const m4val &rate) { return divide(atHome, rate) == price; });
  }

private:
  // Once for all rows, and only when one needs them: a client asks its server for each.
  void read() {
    if (!rates_.empty()) return;
    rates_.push_back(100); // before the first one
    for (const auto &known : Walk(ExchRateVc::By::CurncyCode, currency_)) rates_.push_back(known->ExchRate);
  }

  Str<5> currency_;
  std::vector<m4val> rates_;
};
