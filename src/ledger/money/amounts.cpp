#include "ledger/money/amounts.h"

#include "core/rounding.h"
#include "core/storedtexts.h"
#include "core/trimmed.h"
#include "database/records/records.h"
#include "ledger/door.h"
#include "ledger/money/vat.h"
#include "registers/ExchRateVc.h"
#include "values/SalesKind.h"

m4val MultiplyByRate(const m4val &amount, const m4val &rate, int decimals) {
  return rate.isZero() ? amount : M4ValRound(M4ValDiv100(amount * rate), decimals);
}

m4val DivideByRate(const m4val &amount, const m4val &rate) {
  return amount.isZero() || rate.isZero() ? amount : M4ValRound(M4ValTimes100(amount) / rate, 2);
}

m4val AddPercent(const m4val &amount, const m4val &percent) { return amount * M4ValDiv100(percent + 100); }

m4val ChangeOpen(m4val &open, const m4val &amount, const m4val &rate) {
  // Converts the open amount before and after the change: rounding each payment by itself could leave cents open.
  const m4val before = MultiplyByRate(open, rate);
  open += amount;
  return MultiplyByRate(open, rate) - before;
}

namespace {

struct RateRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::exchangeRate;
  str255 currency;
  tLongDate date;
  m4val rate = m4val::blank();

  void body(auto &wire) { wire(currency, date); }
  void reply(auto &wire) { wire(rate); }
  void serve() {
    if (currency.empty()) return;
    const auto known = FindUpTo(ExchRateVc::By::CurncyCode, currency.view(), date);
    rate = known ? known->ExchRate : 100;
  }
};

} // namespace

m4val GetExchangeRate(std::string_view currency, const tLongDate &date) {
  return currency.empty() ? m4val::blank() : Performed(RateRequest{currency, date}).rate;
}

std::span<const Request> RateRequests() {
  static constexpr Request requests[] = {RequestOf<RateRequest>};
  return requests;
}

m4val EvalPercentText(const m4val &base, std::string_view text) {
  text = Trimmed(text);
  // Percentages keep 5 decimals. Fewer would be too coarse for the total cost of thousands of units.
  const m4val value = StoredAmount(text);
  return text.ends_with('%') ? M4ValDiv100(base * RoundToDecimals(value, 5)) : value;
}

m4val CalcCostPrice(const PurchasedUnit &unit) {
  constexpr int decimals = 5;
  if (unit.price.isBlank() && unit.extraAmount.isBlank() && unit.addOn1.empty() && unit.addOn2.empty())
    return m4val::blank();
  m4val price = MultiplyByRate(unit.price, unit.rate, decimals);
  // The VAT is not rounded to cents: this is the price of one unit, and there may be thousands of units.
  if (unit.inclVat) price -= M4ValDiv100(price * GetVatRate(GetItemVatCode(unit.item, SalesKind::domestic), true));
  return M4ValRound(
      price + EvalPercentText(price, unit.addOn1) + unit.extraAmount + EvalPercentText(price, unit.addOn2), decimals);
}
