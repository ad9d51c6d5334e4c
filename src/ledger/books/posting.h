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
// The check of the document prepares it, as the last thing that can refuse the document, and the rule that runs before the
// document is written stores it:
//
//   if (IsApprovedNow(receipt, stored)) return PreparePosting<ReceiptVc>(PostingOf(receipt));
//   ...
//   .beforeInsert = [](ReceiptVc &receipt) { StorePreparedPosting(SourceType::receipt, receipt.SerNr); }
//
// A prepared posting belongs to its document, and to the store that is under way: when that is refused, it is gone. A
// record action stores at once, and a report only shows the transaction.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/references.h" // SourceType
#include "ledger/records/kept.h"     // IsApprovedNow
#include "registers/AccountVc.h"

#include <map>

// Why a document cannot be posted: a message and what follows it, such as the account that is missing.
struct Refusal {
  int message = 0; // it can be posted
  str255 text;

  explicit operator bool() const { return message != 0; }
};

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
  // What roundings have left.
  void balanceOn(std::string_view account, const LedgerRow &row = {}) { credit(account, difference(), row); }
  void reverse(const TransactionVc &other) { AddReversedRows(*transaction_, other); }

  m4val difference() const; // debits less credits so far
  const TransactionVc &transaction() const { return *transaction_; }

  // Null when there is none. Each account is read once, however many rows it gets.
  const AccountVc *findAccount(std::string_view account);

  // Refuses the document. An account that is missing does so by itself, once something is posted there; the first reason
  // counts.
  void refuse(int message, std::string_view text = {});
  // Whose account it is tells the user where to look when it is missing.
  void requireAccount(std::string_view account, std::string_view owner);
  const Refusal &refusal() const { return refusal_; }

  // Nothing refuses documents of a kind that is not posted at all.
  Refusal prepare();
  Refusal store();

private:
  void refuseAccount(std::string_view account, const std::string &whatFor);
  void add(bool debit, std::string_view account, const m4val &amount, const LedgerRow &row);
  Refusal check() const;

  Record<TransactionVc> transaction_;
  std::map<std::string, Record<AccountVc>, std::less<>> accounts_;
  bool turned_ = false;
  Refusal refusal_;
  std::uint32_t overflows_ = M4ValOverflows(); // a product that is too large comes as no amount at all
};

// They answer as a check does: 0, or -1 when the user has been told why the document is refused.
int PreparePosting(Register document, Posting posting);
template <class T> int PreparePosting(Posting posting) { return PreparePosting(T::number, std::move(posting)); }
int TellRefusal(Register document, const Refusal &refusal);

void StorePreparedPosting(std::int16_t source, std::int32_t number);

// Whether documents of that kind and day are posted. For those whose posting is a lot of work.
bool IsPosted(std::int16_t source, const tLongDate &date);
