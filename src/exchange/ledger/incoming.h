// What a file of another program brings into the ledger. Whatever is left out or changed on the way is counted, and the
// user is told at the end of the import.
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

  // Number -1 becomes the next free one. False: it was left out, as the company has its number, or its day is locked or
  // lies in no fiscal year. One that the company has with other amounts, or on another day, is named.
  bool store(Record<TransactionVc> &transaction);
  // As account amounts, which need not balance, in as many records as it takes.
  void storeAmounts(const tLongDate &date, std::string_view comment, const AmountsByAccount &amounts);

  // For files with a line for each row. The lines of a transaction follow each other: `head` begins a new one unless
  // `goesOn` holds for the one before. The last one is stored by `storeCollected`.
  // Somebody else may take them, to decide what is stored.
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

// What tells the vouchers of a day apart: accounts and amounts, but for what balances those that came unbalanced.
std::string AmountsOf(const auto &record) {
  std::string amounts;
  for (const AccountEntry &entry : EntriesOf(record))
    if (const m4val amount = entry.net(); !amount.isZero() && entry.account != accountOfDifferences)
      amounts += std::string(entry.account) + '\t' + M4ValToText(amount, 2).str() + '\t';
  return amounts;
}

// On the side that its sign tells.
TransactionVc::Row AccountRow(std::string_view account, const m4val &amount, std::string_view text);
extern const std::size_t mostTransactionRows; // with room for the row that balances them
