// Balances of accounts, by month.
//
// Every account has a record with the totals of its debits and credits, and beside it one for each object, VAT code and
// currency that rows on it name. Simulations are summed apart.
#pragma once

#include "core/date.h"
#include "ledger/books/entries.h"
#include "registers/BalanceVc.h"

// ---- asking ---------------------------------------------------------------------------------------------------------

struct DebitAndCredit {
  m4val debit = m4val::blank(), credit = m4val::blank();

  m4val net() const { return debit - credit; }
  DebitAndCredit &operator+=(const DebitAndCredit &more);
  DebitAndCredit &operator-=(const DebitAndCredit &less);
};

struct AccountFilter {
  Str<10> account;
  Str<60> objects = {};     // only amounts that belong to all of them
  Str<5> code = {};         // only amounts with this VAT code, or in this currency
  Str<5> currency = {};     // as they are in that currency, the others at its rate of their day; empty: home currency
  bool simulations = false; // counts them too
};

// Whether the entry counts for those objects, or without any for the whole account. An account amount belongs to exactly
// the one object that it names, or to none: with an object it does not count in the account's total.
bool Belongs(const LedgerSource &source, const AccountEntry &entry, std::string_view objects);

//   const AccountSums sums({.account = "1910"});
//   const m4val opening = sums.before(spec.sStartDate).net(), moved = sums.between(spec.sStartDate, spec.sEndDate).net();
//
// Ends of months cost nothing. Other days read the records concerned, and so do filters with several objects, with a currency,
// or with both an object and a code.
class AccountSums {
public:
  explicit AccountSums(const AccountFilter &filter);

  DebitAndCredit upTo(const tLongDate &date) const; // from the beginning, with that day
  DebitAndCredit before(const tLongDate &date) const { return upTo(DateAddDays(date, -1)); }
  DebitAndCredit between(const tLongDate &first, const tLongDate &last) const;

private:
  DebitAndCredit fromRecords(const tLongDate &first, const tLongDate &last) const;

  AccountFilter filter_;
  bool hasMonths_;
  Record<BalanceVc> months_; // of the account, or of the one object
};

// Whether anything was ever posted there.
bool AccountHasBalance(std::string_view account);
bool ObjectHasBalance(std::string_view object);

// ---- posting --------------------------------------------------------------------------------------------------------

// Each balance is stored once, at the end of the outermost hold, however many records have changed it; what this header tells
// meanwhile has all of them.
void PostToBalances(const LedgerSource &source, const std::vector<AccountEntry> &entries, bool takeBack);
template <class T> void PostToBalances(const T &record) { PostToBalances(SourceOf(record), EntriesOf(record), false); }
template <class T> void TakeOutOfBalances(const T &record) {
  PostToBalances(SourceOf(record), EntriesOf(record), true);
}
