#include "ledger/money/settlement.h"

#include "ledger/money/amounts.h"

#include <algorithm>
#include <functional>
#include <utility>

m4val PaidOnAccount::add(const m4val &sum, const m4val &rate) {
  m4val change = MultiplyByRate(sum, rate);
  if (!amount.isZero() && sum.isNegative() != amount.isNegative()) {
    // When all money paid in advance is used, nothing may be left in home currency either.
    const bool usesAll = M4ValAbs(sum) >= M4ValAbs(amount);
    change = usesAll ? MultiplyByRate(amount + sum, rate) - home : M4ValRound(home * sum / amount, 2);
  }
  amount += sum;
  home += change;
  return change;
}

bool operator<(const PaidInAdvance::Part &a, const PaidInAdvance::Part &b) {
  return std::tie(a.day, a.document) < std::tie(b.day, b.document);
}

m4val PaidInAdvance::enter(const Part &part) {
  if (!part.inHomeCurrency) return left_.add(part.amount, part.rate);
  // The amount was converted from home currency with `part.rate`. This gives the amount in home currency again.
  const m4val change = MultiplyByRate(part.amount, part.rate);
  left_.amount += part.amount, left_.home += change;
  return change;
}

m4val PaidInAdvance::add(const Part &part) {
  const auto place = std::ranges::upper_bound(parts_, part, std::less<>());
  const bool isLast = place == parts_.end();
  parts_.insert(place, part);
  if (isLast) return enter(part);
  const m4val before = std::exchange(left_, {}).home;
  for (const Part &each : parts_) enter(each);
  return left_.home - before;
}
