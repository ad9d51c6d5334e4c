// What an amount of one document is in another, such as what was paid down on an order.
#pragma once

#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/prices.h"

// An amount on a row as the other document would have it: with VAT or without it, as its prices are, and in its currency.
template <class To, class From>
m4val LikePricesOf(const To &to, const From &from, std::string_view vatCode, const m4val &amount) {
  const bool isAlike = !to.InclVAT == !from.InclVAT;
  const m4val same = isAlike ? amount : ConvertPrice(amount, VatOfPrice(from, vatCode), VatOfPrice(to, vatCode));
  if (IsSameCurrency(to.CurncyCode, from.CurncyCode)) return same;
  return DivideByRate(MultiplyByRate(same, from.ExchRate), to.ExchRate);
}
