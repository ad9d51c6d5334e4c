// Stores what a file of another program brings into the ledger. At the end of the import, the user gets messages about
// everything that was left out or renumbered.
#pragma once

#include "database/records/records.h"
#include "exchange/import/mentions.h"
#include "ledger/books/entries.h"
#include "ledger/books/transactions.h"

#include <functional>
#include <map>
#include <string>

using AmountsByAccount = std::map<std::string, m4val>; // debits above zero, credits below

class IncomingLedger {
public:
  IncomingLedger() = default;
  ~IncomingLedger();
  IncomingLedger(const IncomingLedger &) = delete;

  // A transaction with the number -1 gets the next free one. False: it was left out, as the company has its number
  // already, or its date is locked or in no fiscal year. If the stored transaction has other amounts or another date, a
  // message names it.
  bool store(Record<TransactionVc> &transaction);
  // Stores the amounts in as many account amounts (AccAmountVc) as necessary. These need not balance.
  void storeAmounts(const tLongDate &date, std::string_view comment, const AmountsByAccount &amounts);

  // For files with a line for each row, in which the lines of a transaction follow each other. collect() adds a row to
  // the transaction before if `goesOn` is true; otherwise `head` begins a new transaction. storeCollected() stores the
  // last one. With collectInto(), `take` gets the transactions and decides what is stored.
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

// The accounts and amounts of a voucher as a text, to compare the vouchers of a day. Leaves out the row that an import
// has added to balance it.
std::string AmountsOf(const auto &record) {
  std::string amounts;
  for (const AccountEntry &entry : EntriesOf(record))
    if (const m4val amount = entry.net(); !amount.isZero() && entry.account != accountOfDifferences)
      amounts += std::string(entry.account) + '\t' + M4ValToText(amount, 2).str() + '\t';
  return amounts;
}

// A row with a debit for an amount above zero, or a credit for one below.
TransactionVc::Row AccountRow(std::string_view account, const m4val &amount, std::string_view text);
extern const std::size_t mostTransactionRows; // leaves room for a row that balances the transaction
