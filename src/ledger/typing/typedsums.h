// What was ordered is received and invoiced by its price. So the sum that somebody types into a row becomes a discount.
#pragma once

#include "core/m4val.h"

// Where no discount can tell it, it becomes the price. `unit` is the number that the price is for, if not for one.
inline void TakeSum(const m4val &sum, const m4val &quantity, const m4val &unit, m4val &price, m4val &discount) {
  const m4val full = M4ValMulDivDisc(quantity, price, unit, m4val::blank());
  discount = full.isZero() ? m4val::blank() : M4ValRound(M4ValTimes100(full - sum) / full, 1);
  if (!full.isZero() && M4ValAbs(discount) <= 100) return;
  price = M4ValRound(sum * (unit.isZero() ? 1 : unit) / quantity, 3);
  discount = m4val::blank();
}
