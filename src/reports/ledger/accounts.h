// What the reports of the ledger share: the accounts and amounts that the user asked for, and what an account holds in the
// period of the report.
#pragma once

#include "core/text.h"
#include "ledger/books/balances.h"
#include "output/report.h"
#include "registers/AccountVc.h"
#include "registers/RcVc.h"

// `1000:1999`. To be called before the report begins, as the head of its pages names the accounts.
TextRange AskedAccounts(RcVc &spec);
AccountFilter AskedAmounts(const AccountVc &account, const RcVc &spec);

// A balance as a debit, or below zero as a credit; the other side is blank.
DebitAndCredit OnItsSide(const m4val &balance);

// Income and costs begin anew with each fiscal year.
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

// The numbers that the transactions of the period have, as runs: 2005.1:2005.17. A gap shows what is missing.
void PrintTransactionNumbers(Report &report, const RcVc &spec);
