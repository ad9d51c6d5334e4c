// Imports ledger transactions and balances from files that other programs have written. At the end of the import, the
// user gets messages about everything that was left out or renumbered.
#pragma once

#include "database/records/records.h"
#include "exchange/import/mentions.h"
#include "ledger/books/entries.h"
#include "ledger/books/transactions.h"

#include <functional>
#include <map>
#include <string>

using AmountsByAccount = std::map<std::string, m4val>; // debits are positive, credits negative

class IncomingLedger {
public:
  IncomingLedger() = default;
  ~IncomingLedger();
  IncomingLedger(const IncomingLedger &) = delete;

  // Stores a transaction. If its number is -1, it gets the next free one. Returns false if it was left out.
  bool store(Record<TransactionVc> &transaction);
  // Stores the amounts in one or more records of AccAmountVc. Unlike a transaction, these need not balance.
  void storeAmounts(const tLongDate &date, std::string_view comment, const AmountsByAccount &amounts);

  // If this was called, finished transactions are passed to `take` instead of being stored.
  void collectInto(std::function<void(Record<TransactionVc>)> take) { takeCollected_ = std::move(take); }
  // For files with a line for each row. If `goesOn` is false, the row begins a new transaction with `head`.
  void collect(const TransactionVc &head, const TransactionVc::Row &row, bool goesOn);
  const TransactionVc &collected() const { return *collected_; }
  void storeCollected(); // call this after the last row

  void countExisting() { existing_++, importCounts.existing++; }
  void nameDiffering(std::string_view transaction) { differing_.add(transaction), importCounts.existing++; }
  void leaveOutLine(std::int64_t number) { unread_.add(number), importCounts.notRead++; }

private:
  bool isLocked(const tLongDate &date);

  Record<TransactionVc> collected_;
  std::function<void(Record<TransactionVc>)> takeCollected_;
  Mentions unread_, differing_;
  int existing_ = 0, locked_ = 0;
};

// Returns the accounts and amounts of a voucher as a text. Two vouchers with the same text have the same amounts. The
// row on account 9999, with which an import balances a transaction, is left out.
std::string AmountsOf(const auto &record) {
  std::string amounts;
  for (const AccountEntry &entry : EntriesOf(record))
    if (const m4val amount = entry.net(); !amount.isZero() && entry.account != accountOfDifferences)
      amounts += std::string(entry.account) + '\t' + M4ValToText(amount, 2).str() + '\t';
  return amounts;
}

// Returns a row for this account: with a debit if the amount is positive, with a credit if it is negative.
TransactionVc::Row AccountRow(std::string_view account, const m4val &amount, std::string_view text);
extern const std::size_t mostTransactionRows; // leaves room for a row that balances the transaction
