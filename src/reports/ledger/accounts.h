// Shared by the ledger reports: the accounts and amounts that the user selected, and the balances of an account in the
// period of the report.
#pragma once

#include "core/text.h"
#include "ledger/books/balances.h"
#include "output/report.h"
#include "registers/AccountVc.h"
#include "registers/RcVc.h"

// The range of accounts that the user typed in SelText5, such as `1000:1999`. Call this before the report begins: it
// copies the range to SelCode1 and SelCode2, from which the page head is printed.
TextRange AskedAccounts(RcVc &spec);
AccountFilter AskedAmounts(const AccountVc &account, const RcVc &spec);

// Returns a balance as a debit, or a negative balance as a credit. The other side is blank.
DebitAndCredit OnItsSide(const m4val &balance);

// The balance before the report's period. Income and cost accounts start from 0 in each fiscal year.
m4val BalanceBeforePeriod(const AccountVc &account, const AccountSums &sums, const RcVc &spec);

struct PeriodBalance {
  m4val opening = m4val::blank(), change = m4val::blank(), closing = m4val::blank();

  PeriodBalance &operator+=(const PeriodBalance &more);
  PeriodBalance operator-() const { return {-opening, -change, -closing}; }
  bool isZero() const { return opening.isZero() && change.isZero() && closing.isZero(); }
};
PeriodBalance BalanceInPeriod(const AccountVc &account, const AccountFilter &filter, const RcVc &spec);

// Companies choose for each kind of account whether credits are shown as positive balances.
bool ShowsCreditsPositive(const AccountVc &account);

// Prints the numbers of the period's transactions as ranges, such as 2005.1:2005.17. A gap between two ranges shows
// that numbers are missing.
void PrintTransactionNumbers(Report &report, const RcVc &spec);
