/*
 * Works out balances and account selections for the ledger reports and prints the numbers of the
 * transactions in a period. A report gets its range of accounts from the user's choices, then a
 * filter for each account, and from the filter the sums that give its opening balance, change and
 * closing balance. Income and cost accounts are treated apart, because their balances start anew
 * each year.
 */
#include "reports/ledger/accounts.h"

#include "blocks/CompanyBlock.h"
#include "ledger/books/references.h"
#include "output/needs.h"
#include "reports/period.h"
#include "texts/FinancialStatements.h"
#include "values/AccountKind.h"

#include <algorithm>

// Also stores the two ends of the range in SelCode1 and SelCode2, which is why `spec` is not const
// here.
TextRange AskedAccounts(RcVc &spec) {
  const TextRange accounts = SplitRange(spec.SelText5);
  spec.SelCode1 = accounts.from;
  spec.SelCode2 = accounts.to;
  return accounts;
}

AccountFilter AskedAmounts(const AccountVc &account, const RcVc &spec) {
  return {.account = account.AccNumber,
          .objects = spec.SelText4.view(),
          .currency = spec.RcCurrency.view(),
          .simulations = spec.Opt82 != 0};
}

// Puts a balance on one side and leaves the other at its default: -50 becomes a credit of 50. A
// balance of 0 goes to the debit side.
DebitAndCredit OnItsSide(const m4val &balance) {
  return balance.isNegative() ? DebitAndCredit{.credit = -balance} : DebitAndCredit{.debit = balance};
}

PeriodBalance &PeriodBalance::operator+=(const PeriodBalance &more) {
  opening += more.opening;
  change += more.change;
  closing += more.closing;
  return *this;
}

m4val BalanceBeforePeriod(const AccountVc &account, const AccountSums &sums, const RcVc &spec) {
  // Other accounts carry their balance from year to year, so all amounts before the period count.
  if (account.AccType != AccountKind::income && account.AccType != AccountKind::cost)
    return sums.before(spec.sStartDate).net();
  const tLongDate yearStart = YearToDateStart(spec);
  // For a period from 1 March in a year that starts on 1 January, this covers January and
  // February. Without a start of the year the opening balance is 0.
  return yearStart.empty() ? m4val() : sums.between(yearStart, DateAddDays(spec.sStartDate, -1)).net();
}

PeriodBalance BalanceInPeriod(const AccountVc &account, const AccountFilter &filter, const RcVc &spec) {
  const AccountSums sums(filter);
  const m4val opening = BalanceBeforePeriod(account, sums, spec);
  const m4val change = sums.between(spec.sStartDate, LastDayOf(spec)).net();
  // The closing balance is derived from the other two and not summed again, so the three figures
  // always agree.
  return {opening, change, opening + change};
}

// Each type of account has its own company setting for the sign. Accounts of other types are shown
// with their sign unchanged.
bool ShowsCreditsPositive(const AccountVc &account) {
  const auto &company = Settings<CompanyBlock>();
  switch (account.AccType) {
  case AccountKind::asset: return company.LedgerSign0;
  case AccountKind::liability: return company.LedgerSign1;
  case AccountKind::equity: return company.LedgerSign2;
  case AccountKind::income: return company.LedgerSign3;
  case AccountKind::cost: return company.LedgerSign4;
  default: return false;
  }
}

void PrintTransactionNumbers(Report &report, const RcVc &spec) {
  using Name = std::pair<std::int16_t, std::int32_t>; // source type and number; sorts as transaction numbers do
  std::vector<Name> names;
  for (auto &transaction : Walk(TransactionVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable())
    names.emplace_back(transaction->SourceType, transaction->Number);
  // The transactions come in order of date. Runs can only be found once the numbers are sorted by
  // type and then by number.
  std::ranges::sort(names);

  report.line();
  report.line(20).label(0, texts::FinancialStatements::TransactionNumbersPeriod);
  for (auto first = names.begin(); first != names.end();) {
    // A run ends where the type changes or the next number is not exactly one higher. For one type
    // with the numbers 5, 6, 7 and 9, the gap is found at 7, so the first line runs from 5 to 7
    // and the second has 9 alone.
    const auto isGap = [](const Name &a, const Name &b) { return b.first != a.first || b.second != a.second + 1L; };
    const auto last = std::adjacent_find(first, names.end(), isGap);
    // adjacent_find gives the last number of the run, or the end if no gap is left. `next` is thus
    // one past the run in both cases, and next[-1] is its last number.
    const auto next = last == names.end() ? last : last + 1;
    std::string run = FormatTransactionNumber(first->first, first->second).str();
    if (next - first > 1) run += ":" + FormatTransactionNumber(next[-1].first, next[-1].second).str();
    report.line().at(0, run);
    first = next;
  }
}
