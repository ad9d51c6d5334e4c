// Functions that formulas and scripts call for balances. Change("3000:3999-3500"), for example, returns the change of
// the accounts 3000 to 3999 without 3500, in the period of the current report.
#include "reports/statements/formulas.h"

#include "definitions/script/script.h"
#include "reports/ledger/accounts.h"
#include "reports/period.h"
#include "reports/statements/accountlists.h"
#include "reports/statements/door.h"

#include <algorithm>
#include <map>

namespace {

enum class When { atEnd, inPeriod };

// The list of formulas that is being calculated, with the values so far.
struct ListSoFar {
  std::span<const Formula> formulas;
  CountedAccounts *counted;
  std::vector<FormulaValue> values = {};
};
const ListSoFar *listSoFar = nullptr;

// The sum of the accounts in a list such as `3000:3999,-3500`. Accounts after a minus are subtracted.
DebitAndCredit SumOf(std::string_view accounts, When when, std::string_view objects, std::string_view code = {}) {
  const tLongDate last = LastDayOf(currentRun);
  std::string list(accounts);
  std::ranges::replace(list, '.', ','); // in formulas a full stop separates accounts
  DebitAndCredit sum;
  std::map<std::string, int> times; // how often each account is added: 0 times for 3500 in `3000:3999,-3500`
  ForAccountsIn(list, [&](const AccountVc &account, bool subtracted) {
    times[account.AccNumber.str()] += subtracted ? -1 : 1;
    AccountFilter filter = AskedAmounts(account, currentRun);
    filter.objects = objects;
    filter.code = code;
    const AccountSums sums(filter);
    const DebitAndCredit amounts = when == When::atEnd ? sums.upTo(last) : sums.between(currentRun.sStartDate, last);
    subtracted ? sum -= amounts : sum += amounts;
  });
  if (listSoFar && listSoFar->counted)
    for (const auto &[account, count] : times)
      if (count != 0) listSoFar->counted->insert({account, std::string(code)});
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
// VAT codes and objects are in capitals, but a formula may have them in small letters.
template <When when> double OfCode(std::string_view accounts, std::string_view code) {
  return InCents(SumOf(accounts, when, currentRun.SelText4, UpcasePStr(code)).net());
}
double OfObjects(std::string_view accounts, std::string_view objects) {
  return InCents(SumOf(accounts, When::inPeriod, UpcasePStr(objects)).net());
}

double KeyFigure(std::string_view code) {
  if (!listSoFar) return 0;
  const auto &[formulas, counted, values] = *listSoFar;
  const std::size_t row = FindFormula(formulas, code);
  return row < values.size() ? M4ValToReal(values[row].amount) : 0;
}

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

std::vector<Formula> FormulasOf(int block) {
  const auto rows = HandleItems<const Formula>(BlockRows(static_cast<BlockNumber>(block)));
  return {rows.begin(), rows.end()};
}

std::size_t FindFormula(std::span<const Formula> formulas, std::string_view code) {
  const auto hasCode = [&](const Formula &formula) { return PStrCompare(formula.Code, code) == 0; };
  return std::ranges::find_if(formulas, hasCode) - formulas.begin();
}

std::vector<FormulaValue> WorkOutFormulas(std::span<const Formula> formulas, CountedAccounts *counted) {
  ListSoFar list{formulas, counted};
  const ListSoFar *outer = std::exchange(listSoFar, &list);
  for (const Formula &formula : formulas) {
    const std::optional<m4val> amount = EvalAmount(formula.Formula);
    list.values.push_back({amount.value_or(m4val::blank()), !amount});
    runFailed |= !amount;
  }
  listSoFar = outer;
  return list.values;
}
