// For rows of orders and quotations. When the user types the sum of a row, the discount is changed to fit this sum.
// This is needed because the invoice for a part of a sales order row is worked out from the row's price and discount.
#pragma once

#include "core/m4val.h"

// Sets the discount that gives the typed sum, rounded to 0.1%. If there is none, changes the price instead. `unit` is
// the number of units that the price is for, such as 100; blank for one.
inline void TakeSum(const m4val &sum, const m4val &quantity, const m4val &unit, m4val &price, m4val &discount) {
  const m4val full = M4ValMulDivDisc(quantity, price, unit, m4val::blank());
  discount = full.isZero() ? m4val::blank() : M4ValRound(M4ValTimes100(full - sum) / full, 1);
  if (!full.isZero() && M4ValAbs(discount) <= 100) return;
  price = M4ValRound(sum * (unit.isZero() ? 1 : unit) / quantity, 3);
  discount = m4val::blank();
}
