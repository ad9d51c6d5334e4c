// The balances that formulas and scripts ask for, such as Change("3000:3999-3500"): of the period of the current run.
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "reports/period.h"

namespace {

enum class When { atEnd, inPeriod };

// Of the accounts and ranges in the list, less those with a minus before them.
DebitAndCredit SumOf(std::string_view accounts, When when, std::string_view objects, std::string_view code = {}) {
  const tLongDate last = LastDayOf(currentRun);
  DebitAndCredit sum;
  TextReader reader(accounts);
  for (std::string_view before = reader.nonDigits(); !reader.atEnd();) {
    const bool subtracts = before == "-";
    const std::string_view from = reader.digits();
    std::string_view to = from;
    if (before = reader.nonDigits(); before == ":") {
      to = reader.digits();
      before = reader.nonDigits();
    }
    for (auto &account : Walk<AccountVc>().from(from).to(to).breakable()) {
      AccountFilter filter = AskedAmounts(*account, currentRun);
      filter.objects = objects;
      filter.code = code;
      const AccountSums sums(filter);
      const DebitAndCredit amounts = when == When::atEnd ? sums.upTo(last) : sums.between(currentRun.sStartDate, last);
      subtracts ? sum -= amounts : sum += amounts;
    }
  }
  return sum;
}

double InCents(const m4val &amount) { return M4ValToReal(TextToM4Val(M4ValToText(amount, 2))); }

template <When when> double Net(std::string_view accounts) {
  return InCents(SumOf(accounts, when, currentRun.SelText4).net());
}
template <When when> double Debit(std::string_view accounts) {
  return InCents(SumOf(accounts, when, currentRun.SelText4).debit);
}
template <When when> double Credit(std::string_view accounts) {
  return InCents(-SumOf(accounts, when, currentRun.SelText4).credit);
}
template <When when> double OfCode(std::string_view accounts, std::string_view code) {
  return InCents(SumOf(accounts, when, {}, code).net());
}
double OfObjects(std::string_view accounts, std::string_view objects) {
  return InCents(SumOf(accounts, When::inPeriod, objects).net());
}

// It has a value only within a list of key figures, which no report works out yet.
double KeyFigure(std::string_view) { return 0; }

constexpr ScriptBuiltin calls[] = {
    {14, BuiltinFor<Net<When::atEnd>>},
    {15, BuiltinFor<Net<When::inPeriod>>},
    {16, BuiltinFor<KeyFigure>},
    {19, BuiltinFor<OfObjects>},
    {21, BuiltinFor<OfCode<When::inPeriod>>},
    {22, BuiltinFor<OfCode<When::atEnd>>},
    {23, BuiltinFor<Debit<When::atEnd>>},
    {24, BuiltinFor<Credit<When::atEnd>>},
    {25, BuiltinFor<Debit<When::inPeriod>>},
    {26, BuiltinFor<Credit<When::inPeriod>>},
};

} // namespace

std::span<const ScriptBuiltin> ScriptBalanceCalls() { return calls; }
