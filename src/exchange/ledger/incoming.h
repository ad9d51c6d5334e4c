// Stores the ledger transactions and balances in files of other programs. At the end of the import, the user gets
// messages about everything that was left out or renumbered.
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

  // Stores a transaction. If its number is -1, it gets the next free one. Returns false if it was left out, for example
  // because its date is locked, or because the company has a transaction with this number already. A message at the end
  // of the import tells why.
  bool store(Record<TransactionVc> &transaction);
  // Stores the amounts in one or more records of AccAmountVc. Unlike a transaction, these need not balance.
  void storeAmounts(const tLongDate &date, std::string_view comment, const AmountsByAccount &amounts);

  // For files with one line for each transaction row. collect() begins a new transaction with `head`, or adds the row
  // to the current one if `goesOn` is true. Call storeCollected() after the last row. If collectInto() was called
  // first, its function gets each finished transaction, and nothing is stored here.
  void collectInto(std::function<void(Record<TransactionVc>)> take) { takeCollected_ = std::move(take); }
  void collect(const TransactionVc &head, const TransactionVc::Row &row, bool goesOn);
  const TransactionVc &collected() const { return *collected_; }
  void storeCollected();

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
