// Balances of accounts, by month.
//
// Every account has a record with the totals of its debits and credits, and further records for each object, VAT code
// and currency that is used in rows on the account. Drafts of transactions (simulations) have totals of their own.
#pragma once

#include "core/date.h"
#include "ledger/books/entries.h"
#include "registers/BalanceVc.h"

// ---- reading balances -----------------------------------------------------------------------------------------------

struct DebitAndCredit {
  m4val debit = m4val::blank(), credit = m4val::blank();

  m4val net() const { return debit - credit; }
  DebitAndCredit &operator+=(const DebitAndCredit &more);
  DebitAndCredit &operator-=(const DebitAndCredit &less);
};

struct AccountFilter {
  Str<10> account;
  Str<60> objects = {}; // only amounts with all of these objects, such as cost centres
  Str<5> code = {};     // a VAT code or a currency: only amounts that have it
  // The currency of the sums. Amounts in other currencies are converted at the rate of their day. Empty: home currency.
  Str<5> currency = {};
  bool simulations = false; // also amounts of simulations, which are drafts of transactions
};

// Whether the amount is part of the balance of these objects (such as cost centres) or, if `objects` is empty, of the
// whole account.
bool Belongs(const LedgerSource &source, const AccountEntry &entry, std::string_view objects);

//   const AccountSums sums({.account = "1910"});
//   const m4val opening = sums.before(spec.sStartDate).net(), moved = sums.between(spec.sStartDate, spec.sEndDate).net();
//
// Reads the balances of an account. This is fast for the end of a month, as these balances are stored.
class AccountSums {
public:
  explicit AccountSums(const AccountFilter &filter);

  DebitAndCredit upTo(const tLongDate &date) const; // from the beginning up to the end of that day
  DebitAndCredit before(const tLongDate &date) const { return upTo(DateAddDays(date, -1)); }
  DebitAndCredit between(const tLongDate &first, const tLongDate &last) const;

private:
  DebitAndCredit fromRecords(const tLongDate &first, const tLongDate &last) const;

  AccountFilter filter_;
  bool hasMonths_;
  Record<BalanceVc> months_; // the stored balances that fit the filter; only used if `hasMonths_` is true
};

// Whether the account or the object has any balance record, so that something was posted on it.
bool AccountHasBalance(std::string_view account);
bool ObjectHasBalance(std::string_view object);

// ---- posting --------------------------------------------------------------------------------------------------------

// The changes of balances are collected, and stored together at the end of the database transaction. AccountSums
// includes changes that are not stored yet.
void PostToBalances(const LedgerSource &source, const std::vector<AccountEntry> &entries, bool takeBack);
template <class T> void PostToBalances(const T &record) { PostToBalances(SourceOf(record), EntriesOf(record), false); }
template <class T> void TakeOutOfBalances(const T &record) {
  PostToBalances(SourceOf(record), EntriesOf(record), true);
}
