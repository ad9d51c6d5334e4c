#include "ledger/money/settlement.h"

#include "ledger/money/amounts.h"

m4val PaidOnAccount::add(const m4val &sum, const m4val &rate) {
  m4val change = MultiplyByRate(sum, rate);
  if (!amount.isZero() && sum.isNegative() != amount.isNegative()) {
    const bool usesAll = M4ValAbs(sum) >= M4ValAbs(amount);
    change = usesAll ? MultiplyByRate(amount + sum, rate) - home : M4ValRound(home * sum / amount, 2);
  }
  amount += sum;
  home += change;
  return change;
}
