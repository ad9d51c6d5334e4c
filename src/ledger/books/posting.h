// Documents in the ledger: an approved invoice, receipt or delivery becomes a ledger transaction.
//
// The module of the document says which amounts go on which accounts. The rest is done here, such as checking that the
// accounts exist.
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
// Check the posting together with the document, and store both together:
//
//   if (IsApprovedNow(receipt, stored)) return PreparePosting<ReceiptVc>(PostingOf(receipt));
//   ...
//   .beforeInsert = [](ReceiptVc &receipt) { StorePreparedPosting(SourceType::receipt, receipt.SerNr); }
//
// To post a document that is already stored, call `store()`. To see how a document would be posted, call
// `transaction()`.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/references.h" // SourceType
#include "ledger/records/kept.h"     // IsApprovedNow
#include "registers/AccountVc.h"

#include <map>

// Why a document cannot be posted: a message and the text after it, such as the account that is missing.
struct Refusal {
  int message = 0; // 0: it can be posted
  str255 text;

  explicit operator bool() const { return message != 0; }
};

class Posting {
public:
  Posting(std::int16_t source, std::int32_t number, const tLongDate &date, std::string_view text = {});

  // For credit notes: from here on every debit is a credit, and the reverse.
  void turnSides() { turned_ = !turned_; }

  // Does nothing without an amount. An amount below 0 goes to the other side. A row without a text gets the name of its
  // account.
  void debit(std::string_view account, const m4val &amount, const LedgerRow &row = {}) {
    add(true, account, amount, row);
  }
  void credit(std::string_view account, const m4val &amount, const LedgerRow &row = {}) {
    add(false, account, amount, row);
  }
  // Posts the difference that is left, such as from rounding, on this account.
  void balanceOn(std::string_view account, const LedgerRow &row = {}) { credit(account, difference(), row); }
  void reverse(const TransactionVc &other) { AddReversedRows(*transaction_, other); }

  m4val difference() const; // debits less credits so far
  const TransactionVc &transaction() const { return *transaction_; }

  // Null if the account does not exist. Reads each account only once, as many rows can be on the same account.
  const AccountVc *findAccount(std::string_view account);

  // Refuses the document with this message. If it is called several times, only the first message is shown. debit() and
  // credit() refuse a missing account by themselves.
  void refuse(int message, std::string_view text = {});
  // Refuses the document if the account is missing. The message names `owner`, the record in which the user has to
  // enter the account, such as a person.
  void requireAccount(std::string_view account, std::string_view owner);
  const Refusal &refusal() const { return refusal_; }

  // prepare() keeps the posting until the document is stored, store() stores it at once. Both return why the document
  // is refused. They do nothing if the settings say that documents of this kind are not posted.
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
  // The number of m4val overflows before this posting was begun. If it has risen at the end, an amount is too large.
  std::uint32_t overflows_ = M4ValOverflows();
};

// These functions return 0, or -1 after they have shown why the document cannot be posted.
int PreparePosting(Register document, Posting posting);
template <class T> int PreparePosting(Posting posting) { return PreparePosting(T::number, std::move(posting)); }
int TellRefusal(Register document, const Refusal &refusal);

void StorePreparedPosting(std::int16_t source, std::int32_t number);

// Whether the settings say that documents of this kind and day get a ledger transaction. If not, the caller can save
// the work of making a posting.
bool IsPosted(std::int16_t source, const tLongDate &date);
