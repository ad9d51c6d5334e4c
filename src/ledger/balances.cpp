#include "ledger/balances.h"

#include "ledger/accountindex.h"
#include "ledger/amounts.h"
#include "ledger/monthtotals.h"
#include "ledger/objects.h"
#include "ledger/periods.h"

#include <algorithm>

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

} // namespace

// ---- asking ---------------------------------------------------------------------------------------------------------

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
  if (source.record != AccAmountVc::number) return MatchObjectList(objects, entry.objects);
  const auto wanted = ObjectsIn(objects);
  return wanted.size() > 1 ? MatchObjectList(objects, entry.objects) : ObjectsIn(entry.objects) == wanted;
}

AccountSums::AccountSums(const AccountFilter &filter) : filter_(filter) {
  const auto objects = ObjectsIn(filter.objects);
  hasMonths_ = filter.currency.empty() && objects.size() <= 1;
  if (!hasMonths_) return;
  const Str<20> key = !filter.code.empty() ? CodeKey(filter.code) : objects.empty() ? Str<20>() : objects.front();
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
    if (source.simulated && !filter_.simulations) return;
    if (!filter_.code.empty())
      sums += OfCode(entry, filter_.code);
    else if (Belongs(source, entry, filter_.objects))
      sums += InCurrency(entry, filter_.currency, source.date);
  });
  return sums;
}

// ---- posting --------------------------------------------------------------------------------------------------------

namespace {

std::int16_t MonthOfBalance(tLongDate date) {
  date.year = std::max<std::int16_t>(date.year, 1980); // there are no months before
  return MonthIndex(date);
}

} // namespace

void BalanceChanges::add(const LedgerSource &source, const std::vector<AccountEntry> &entries, bool back) {
  if (source.date.empty()) return;
  const std::int16_t month = MonthOfBalance(source.date);
  for (const AccountEntry &entry : entries) {
    if (entry.account.empty()) continue;
    const auto change = [&](const Str<20> &key, const m4val &debit, const m4val &credit) {
      changes_.push_back(
          {entry.account, key, month, source.simulated, back, back ? -debit : debit, back ? -credit : credit});
    };
    const auto objects = ObjectsIn(entry.objects);
    if (source.record == AccAmountVc::number) { // belongs to one object or to none
      if (objects.size() <= 1) change(objects.empty() ? Str<20>() : objects.front(), entry.debit, entry.credit);
      continue;
    }
    change({}, entry.debit, entry.credit);
    for (const auto &object : objects) change(object, entry.debit, entry.credit);
    if (!entry.vatCode.empty()) change(CodeKey(entry.vatCode), entry.debit, entry.credit);
    if (!entry.currency.empty()) change(CodeKey(entry.currency), entry.curDebit, entry.curCredit);
  }
}

void BalanceChanges::store() {
  const auto name = [](const Change &change) { return std::pair(change.account.view(), change.key.view()); };
  std::ranges::stable_sort(changes_, {}, name);
  for (std::span<const Change> rest = changes_; !rest.empty();) {
    const auto isOther = [&](const Change &change) { return name(change) != name(rest.front()); };
    const std::size_t same = std::ranges::find_if(rest, isOther) - rest.begin();
    storeBalance(rest.first(same));
    rest = rest.subspan(same);
  }
  changes_.clear();
}

// One for each month. Nothing when what was taken back has been posted again.
std::vector<BalanceChanges::Change> BalanceChanges::merged(std::span<const Change> changes) {
  std::vector<Change> months;
  for (const Change &change : changes) {
    const auto month = std::ranges::find_if(months, [&](const Change &other) {
      return other.month == change.month && other.simulated == change.simulated;
    });
    if (month == months.end()) {
      months.push_back(change);
      continue;
    }
    month->takenBack |= change.takenBack;
    month->debit += change.debit;
    month->credit += change.credit;
  }
  std::erase_if(months,
                [](const Change &month) { return month.takenBack && month.debit.isZero() && month.credit.isZero(); });
  return months;
}

// All of them are on the same balance.
void BalanceChanges::storeBalance(std::span<const Change> all) {
  const auto changes = merged(all);
  if (changes.empty()) return;
  Record<BalanceVc> balance = Find<BalanceVc>(changes.front().account, changes.front().key);
  if (!balance) {
    balance->Account = changes.front().account;
    balance->Object = changes.front().key;
    balance->Cells = M4NewHandle(0);
  }
  MonthTotals totals(balance->Cells, kinds);
  for (const Change &change : changes) {
    totals.add(change.simulated ? simulatedDebit : debit, change.month, change.debit);
    totals.add(change.simulated ? simulatedCredit : credit, change.month, change.credit);
  }
  StoreRecord(balance);
}
