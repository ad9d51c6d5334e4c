// Goods are received and invoiced at the price in the order row, not by its sum. So when the user types a sum, it is
// converted into a discount.
#pragma once

#include "core/m4val.h"

// If no discount gives the typed sum, the price is changed instead. `unit` is the number of units that the price is
// for; blank for one.
inline void TakeSum(const m4val &sum, const m4val &quantity, const m4val &unit, m4val &price, m4val &discount) {
  const m4val full = M4ValMulDivDisc(quantity, price, unit, m4val::blank());
  discount = full.isZero() ? m4val::blank() : M4ValRound(M4ValTimes100(full - sum) / full, 1);
  if (!full.isZero() && M4ValAbs(discount) <= 100) return;
  price = M4ValRound(sum * (unit.isZero() ? 1 : unit) / quantity, 3);
  discount = m4val::blank();
}
