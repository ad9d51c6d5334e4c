#include "ledger/books/balances.h"

#include "ledger/books/accountindex.h"
#include "ledger/books/monthtotals.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/records/periods.h"

#include <algorithm>
#include <map>
#include <memory>
#include <ranges>
#include <utility>

namespace {

// The values of each month in a balance record.
enum Kind { debit, simulatedDebit, credit, simulatedCredit, kinds };

tLongDate FirstOfMonth(const tLongDate &date) { return {1, date.month, date.year}; }
bool IsEndOfMonth(const tLongDate &date) { return date.day >= DaysInMonth(date.year, date.month); }

// The key under which a balance is kept for a VAT code or a currency.
Str<20> CodeKey(std::string_view code) { return std::string(code) + "::"; }

DebitAndCredit OfCode(const AccountEntry &entry, std::string_view code) {
  if (entry.vatCode == code) return {entry.debit, entry.credit};
  if (entry.currency == code) return {entry.curDebit, entry.curCredit};
  return {};
}

DebitAndCredit InCurrency(const AccountEntry &entry, std::string_view currency, const tLongDate &date) {
  if (currency.empty()) return {entry.debit, entry.credit};
  if (entry.currency == currency) return {entry.curDebit, entry.curCredit};
  const m4val rate = GetExchangeRate(currency, date);
  return {DivideByRate(entry.debit, rate), DivideByRate(entry.credit, rate)};
}

// ---- changes that are not stored yet --------------------------------------------------------------------------------

struct BalanceName {
  Str<10> account;
  // Whose balance it is: P17 (a project), EUR:: (a currency), 1:: (a VAT code), or empty for the whole account.
  Str<20> key;

  // For std::map, which accepts any fixed order. The bytes can be compared, as texts are filled up with zeros.
  bool operator<(const BalanceName &other) const { return std::memcmp(this, &other, sizeof other) < 0; }
};
struct Month {
  std::int16_t index;
  bool simulated;

  auto operator<=>(const Month &) const = default;
};
struct Change {
  DebitAndCredit amounts;
  bool takenBack = false;

  bool isPostedAgain() const { return takenBack && amounts.debit.isZero() && amounts.credit.isZero(); }
};
using Changes = std::map<BalanceName, std::map<Month, Change>>;

// Changes of balances that are not stored yet. They are stored at the end of the database transaction. If it fails,
// they are dropped.
std::weak_ptr<Changes> waiting;

void StoreBalance(const BalanceName &name, const std::map<Month, Change> &months) {
  if (std::ranges::all_of(months | std::views::values, &Change::isPostedAgain)) return;
  Record<BalanceVc> balance = Find<BalanceVc>(name.account, name.key);
  if (!balance) {
    balance->Account = name.account;
    balance->Object = name.key;
    balance->Cells = M4NewHandle(0);
  }
  MonthTotals totals(balance->Cells, kinds);
  for (const auto &[month, change] : months) {
    totals.add(month.simulated ? simulatedDebit : debit, month.index, change.amounts.debit);
    totals.add(month.simulated ? simulatedCredit : credit, month.index, change.amounts.credit);
  }
  StoreRecord(balance);
}

void StoreChanges() {
  if (const auto changes = waiting.lock())
    for (const auto &[name, months] : std::exchange(*changes, {})) StoreBalance(name, months);
}

std::shared_ptr<Changes> ChangesOfThisHold() {
  auto changes = waiting.lock();
  if (!changes) {
    waiting = changes = std::make_shared<Changes>();
    BeforeCommit([changes] { StoreChanges(); });
  }
  return changes;
}

} // namespace

// ---- reading balances -----------------------------------------------------------------------------------------------

DebitAndCredit &DebitAndCredit::operator+=(const DebitAndCredit &more) {
  debit += more.debit;
  credit += more.credit;
  return *this;
}
DebitAndCredit &DebitAndCredit::operator-=(const DebitAndCredit &less) {
  debit -= less.debit;
  credit -= less.credit;
  return *this;
}

bool Belongs(const LedgerSource &source, const AccountEntry &entry, std::string_view objects) {
  // The opening balances in AccAmountVc are stored once for the whole account, and once more for each department. A sum
  // for the whole account must not include the departments, or it would count them twice.
  if (source.record != AccAmountVc::number) return MatchObjectList(objects, entry.objects);
  const auto wanted = ObjectsIn(objects);
  return wanted.size() > 1 ? MatchObjectList(objects, entry.objects) : ObjectsIn(entry.objects) == wanted;
}

AccountSums::AccountSums(const AccountFilter &filter) : filter_(filter) {
  const auto objects = ObjectsIn(filter.objects);
  // The stored monthly sums cannot be used if amounts are converted to `filter.currency`, or with two filters at once,
  // such as a department and a VAT code.
  hasMonths_ = filter.currency.empty() && objects.size() + !filter.code.empty() <= 1;
  if (!hasMonths_) return;
  const Str<20> key = !filter.code.empty() ? CodeKey(filter.code) : objects.empty() ? Str<20>() : objects.front();
  StoreChanges();
  months_ = Find<BalanceVc>(filter.account, key);
}

DebitAndCredit AccountSums::upTo(const tLongDate &date) const {
  if (date.empty()) return {};
  if (!hasMonths_) return fromRecords({1, 1, 1980}, date);
  const int month = MonthIndex(date) - !IsEndOfMonth(date);
  const MonthTotals totals(months_->Cells, kinds);
  DebitAndCredit sums = {totals.at(debit, month), totals.at(credit, month)};
  if (filter_.simulations) sums += {totals.at(simulatedDebit, month), totals.at(simulatedCredit, month)};
  if (!IsEndOfMonth(date)) sums += fromRecords(FirstOfMonth(date), date);
  return sums;
}

DebitAndCredit AccountSums::between(const tLongDate &first, const tLongDate &last) const {
  if (!hasMonths_) return fromRecords(first, last);
  DebitAndCredit sums = upTo(last);
  return sums -= before(first);
}

DebitAndCredit AccountSums::fromRecords(const tLongDate &first, const tLongDate &last) const {
  DebitAndCredit sums;
  ReadAccount(filter_.account, first, last, [&](const LedgerSource &source, const AccountEntry &entry) {
    if ((source.simulated && !filter_.simulations) || !Belongs(source, entry, filter_.objects)) return;
    sums += filter_.code.empty() ? InCurrency(entry, filter_.currency, source.date) : OfCode(entry, filter_.code);
  });
  return sums;
}

bool AccountHasBalance(std::string_view account) {
  StoreChanges();
  return Exists<BalanceVc>(account, "");
}
bool ObjectHasBalance(std::string_view object) {
  StoreChanges();
  return Exists(BalanceVc::By::ObjAccKey, object);
}

// ---- posting --------------------------------------------------------------------------------------------------------

void PostToBalances(const LedgerSource &source, const std::vector<AccountEntry> &entries, bool takeBack) {
  if (source.date.empty()) return;
  const DbUpdate hold;
  const std::shared_ptr<Changes> changes = ChangesOfThisHold();
  const std::int16_t month = MonthOfFigures(source.date);
  for (const AccountEntry &entry : entries) {
    if (entry.account.empty()) continue;
    const auto change = [&](const Str<20> &key, const DebitAndCredit &amounts) {
      Change &sum = (*changes)[{entry.account, key}][{month, source.simulated}];
      sum.takenBack |= takeBack;
      takeBack ? sum.amounts -= amounts : sum.amounts += amounts;
    };
    const DebitAndCredit amounts = {entry.debit, entry.credit};
    const auto objects = ObjectsIn(entry.objects);
    // Opening balances are entered separately for the whole account and for each of its departments. So those of the
    // departments are not added to the whole account: they would count twice.
    if (source.record == AccAmountVc::number) {
      // Balances are stored only for single objects (such as a department), not for several together.
      if (objects.size() <= 1) change(objects.empty() ? Str<20>() : objects.front(), amounts);
      continue;
    }
    change({}, amounts);
    for (const auto &object : objects) change(object, amounts);
    if (!entry.vatCode.empty()) change(CodeKey(entry.vatCode), amounts);
    if (!entry.currency.empty()) change(CodeKey(entry.currency), {entry.curDebit, entry.curCredit});
  }
}
