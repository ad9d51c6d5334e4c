// Documents in the ledger: an approved invoice, receipt or delivery becomes a ledger transaction.
//
// The document's room tells what goes where. Everything else is done here: rows that are alike are joined, accounts have
// to exist, documents are posted only when the settings want it, and only once.
//
//   Posting PostingOf(const ReceiptVc &receipt) {
//     const auto &accounts = Settings<SalesAccBlock>();
//     Posting posting(SourceType::receipt, receipt.SerNr, receipt.TransDate, receipt.Comment);
//     posting.debit(accounts.CashAcc, receipt.BankSum);
//     for (const ReceiptVc::Row &row : RowsOf(receipt))
//       posting.credit(accounts.ARAcc, row.RecVal, {.objects = ObjectsOf(row), .text = row.Spec});
//     posting.balanceOn(accounts.RecRoundAcc);
//     return posting;
//   }
//
// The check of the document keeps it, and the rule that runs before the document is written stores it:
//
//   if (IsApprovedNow(receipt, stored) && PostingOf(receipt).keep())
//     return SetFieldError(msg::PostingFailed, &ReceiptVc::SerNr);
//   ...
//   .beforeInsert = [](ReceiptVc &receipt) { StoreKeptPosting(SourceType::receipt, receipt.SerNr); }
//
// A kept posting belongs to its document, and to the store that is under way: when that is refused, it is gone. A record
// action stores at once, and a report only shows the transaction.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/references.h" // SourceType
#include "ledger/records/kept.h" // IsApprovedNow
#include "messages/Common.h"
#include "registers/AccountVc.h"

#include <map>

class Posting {
public:
  Posting(std::int16_t source, std::int32_t number, const tLongDate &date, std::string_view text = {});

  // For credit notes: from here on every debit is a credit, and the reverse.
  void turnSides() { turned_ = !turned_; }

  // Nothing without an amount. Below 0 it goes to the other side. A row without a text is named after its account.
  void debit(std::string_view account, const m4val &amount, const LedgerRow &row = {}) {
    add(true, account, amount, row);
  }
  void credit(std::string_view account, const m4val &amount, const LedgerRow &row = {}) {
    add(false, account, amount, row);
  }
  void balanceOn(std::string_view account) { credit(account, difference()); } // what roundings have left
  void reverse(const TransactionVc &other) { AddReversedRows(*transaction_, other); }

  m4val difference() const; // debits less credits so far
  const TransactionVc &transaction() const { return *transaction_; }

  // Null when there is none. Each account is read once, however many rows it gets.
  const AccountVc *findAccount(std::string_view account);

  // Refuses the document, with the number of a message. A missing account does so by itself; the first reason counts.
  void refuse(int message) { error_ = error_ ? error_ : message; }
  bool isRefused() const { return error_ != 0; }

  // They answer 0, also when documents of the kind are not posted at all, or the number of the message.
  int keep();
  int store();

private:
  void add(bool debit, std::string_view account, const m4val &amount, const LedgerRow &row);
  int check() const;

  Record<TransactionVc> transaction_;
  std::map<std::string, Record<AccountVc>, std::less<>> accounts_;
  bool turned_ = false;
  int error_ = 0;
  std::uint32_t overflows_ = M4ValOverflows(); // a product that is too large comes as no amount at all
};

// The posting is the last thing that can refuse a document.
template <class T> int KeepPosting(Posting posting) {
  const int refused = posting.keep();
  if (refused == msg::DateLocked) return SetFieldError(refused, &T::TransDate);
  return refused ? SetFieldError(msg::PostingFailed, &T::SerNr) : 0;
}
void StoreKeptPosting(std::int16_t source, std::int32_t number);

// Whether documents of that kind and day are posted. For those whose posting is a lot of work.
bool IsPosted(std::int16_t source, const tLongDate &date);
