// What a customer is told of his account: his open invoices with their interest, or all that happened in a period.
//
// Every sum of a statement is in its one currency. A document in another one is converted: into home currency at its own
// rate, and from there at the rate of its day.
#pragma once

#include "registers/CustVc.h"
#include "registers/RcVc.h"

#include <vector>

// Beside the kinds of invoices (values/InvoiceKind.h).
namespace StatementKind {
constexpr std::int16_t creditOfCashInvoice = -3, payment = 6, onAccount = 7;
}

struct StatementEntry {
  std::int16_t kind = 0;
  std::int32_t number = -1; // of the invoice or receipt
  tLongDate date, due;
  Str<60> comment;
  Str<20> ourContact;
  Str<5> currency;                // of the next two
  m4val change = m4val::blank();  // the interest of an open invoice; else what was added to the account
  m4val balance = m4val::blank(); // what is open of the invoice; else of the account, afterwards
  // Of open invoices only.
  std::int32_t daysLeft = 0, reminders = -1;

  // What the company owes him is never late. A payment made on the last day is given time to arrive.
  bool isOverdue() const { return daysLeft < -1 && balance > 0; }
};

// All open invoices of the customer, by how many days they are overdue. His money on account lowers what is not due.
struct Ageing {
  m4val total, notDue, upTo15, upTo30, upTo60, beyond;
};

struct Statement {
  CustVc customer;
  Str<5> currency; // empty for home currency
  std::vector<StatementEntry> entries;
  m4val opening = m4val::blank(), total;
  m4val interest = m4val::blank(), overdue = m4val::blank(), notOverdue = m4val::blank();
  std::int16_t overdueCount = 0, notOverdueCount = 0;
  Ageing ageing;

  // He has money here for all that is late. So the paper only tells how things stand.
  bool asks = true;
  void askForNothing();

  // Of an amount in home currency.
  m4val inItsCurrency(const m4val &amount, const tLongDate &day) const;
};

// ---- open invoices --------------------------------------------------------------------------------------------------

// What the document and the report ask in the same words.
struct OpenInvoicesAsked {
  explicit OpenInvoicesAsked(const RcVc &spec)
      : choice(spec.Opt1), interestFrom(spec.SelDate1), onlyWhenOwing(spec.Opt2), inInvoiceCurrency(spec.Opt6) {}

  int choice;             // values/OpenInvoiceChoice.h
  tLongDate interestFrom; // no interest is charged for earlier days, and in Denmark none without it
  bool onlyWhenOwing;
  bool inInvoiceCurrency; // entries stay as they are, and sums are in the customer's currency
  bool withCreditNotes = true;
  Str<60> objects;

  bool wants(const Statement &statement) const {
    return !statement.entries.empty() && !(onlyWhenOwing && statement.ageing.total.isZero());
  }
  // A paper asks for money, so something has to be unpaid. When it asks only for what is late, he has to owe that in all.
  bool wantsPaper(const Statement &statement) const;
};

// With them stands what lowers the total: invoices that he has paid too much for, and what he has on account. Neither is a
// reason for a statement of what is overdue.
Statement OpenInvoicesOf(const CustVc &customer, const OpenInvoicesAsked &asked);

// ---- a period -------------------------------------------------------------------------------------------------------

enum class ReceiptEntries { byInvoice, whole }; // an entry for each invoice that a receipt pays, or one for all of them

// In the customer's currency, by the days on which the documents were posted.
Statement MovementsOf(const CustVc &customer, const tLongDate &first, const tLongDate &last, ReceiptEntries receipts);

inline bool IsOfCategory(const CustVc &customer, std::string_view asked) {
  return asked.empty() || PStrCompare(customer.CustCat, asked) == 0;
}
