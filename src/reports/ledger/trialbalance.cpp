// Report 20: the opening balance of each account, its change in the period, and its closing balance.
#include "texts/TrialBalance.h"
#include "ledger/money/vat.h"
#include "reports/codetotals.h"
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "texts/GeneralLedger.h"

namespace {

// Returns the account's VAT code, as only amounts with this code are summed. For an account without VAT, such as
// one for salaries, returns an empty code: all its amounts are summed.
Str<5> CodeToCount(const AccountVc &account) {
  return GetVatRate(account.VATCode, false).isZero() ? Str<5>() : Str<5>(account.VATCode);
}

void PrintAmounts(ReportLine &line, const PeriodBalance &balance) {
  line.right(3, balance.opening).right(4, balance.change).right(5, balance.closing);
}

} // namespace

void TrialBalance(RcVc &spec) {
  using namespace texts::TrialBalance;
  const bool isList = spec.SelText5.view().find(',') != std::string_view::npos;
  const TextRange accounts = isList ? TextRange() : AskedAccounts(spec);
  // Makes the page header show the list that the user has typed, such as "Account 1510,1930".
  if (isList) spec.SelCode1 = spec.SelCode2 = spec.SelText5;
  const bool onlyUsed = spec.Opt31, withNumbers = spec.Opt5, byVATCode = spec.Opt6;

  Report report(Title);
  report.line(20)
      .label(0, texts::GeneralLedger::Account)
      .label(50, texts::GeneralLedger::Name)
      .labelRight(3, Opening)
      .labelRight(4, Change)
      .labelRight(5, Closing);
  report.rule();

  // The report has a sum for each class of accounts, which are those with the same first digit. If all accounts of a
  // class show credits as positive, so does its sum.
  PeriodBalance total, classTotal;
  char accountClass = 0;
  bool isTurned = true;
  const auto endClass = [&] {
    if (!accountClass) return;
    report.rule(230, 1);
    PrintAmounts(report.line().label(0, Subtotal).at(2, ""), isTurned ? -classTotal : classTotal);
    report.line(10);
    classTotal = {};
    isTurned = true;
  };
  CodeTotals codeTotals;

  for (auto &account : Walk<AccountVc>().within(accounts).breakable()) {
    if (isList && !CodeInSelection(account->AccNumber, spec.SelText5)) continue;
    AccountFilter filter = AskedAmounts(*account, spec);
    filter.code = spec.SelText1.view();
    if (byVATCode && filter.code.empty()) filter.code = CodeToCount(*account);
    const PeriodBalance balance = BalanceInPeriod(*account, filter, spec);
    if (onlyUsed && balance.isZero()) continue;

    if (byVATCode) {
      codeTotals.add(account->VATCode, {balance.opening, balance.change, balance.closing});
    } else if (account->AccNumber[0] != accountClass) {
      endClass();
      accountClass = account->AccNumber[0];
    }
    total += balance;
    classTotal += balance;
    isTurned &= ShowsCreditsPositive(*account);
    report.keepTogether(3); // keeps the last account on one page with the sum of its class
    PrintAmounts(report.line().at(0, account->AccNumber, {Link::generalLedger}).between(2, 225, account->Comment),
                 ShowsCreditsPositive(*account) ? -balance : balance);
  }

  endClass();
  report.line();
  if (byVATCode)
    codeTotals.print(report, 100, {3, 4, 5}, false, 1);
  else
    PrintAmounts(report.line().label(0, Total).at(2, ""), total);
  if (withNumbers) PrintTransactionNumbers(report, spec);
}
