// The content of a customer statement: the open invoices with their interest, or all entries of a period.
//
// All sums of a statement are in one currency. The amount of a document in another currency is converted in two steps:
// to home currency at the exchange rate of the document, and then to the currency of the statement, at the rate of the
// document's date.
#pragma once

#include "registers/CustVc.h"
#include "registers/RcVc.h"

#include <vector>

// Kinds of entries, besides the kinds of invoices (values/InvoiceKind.h).
namespace StatementKind {
constexpr std::int16_t creditOfCashInvoice = -3, payment = 6, onAccount = 7;
}

struct StatementEntry {
  std::int16_t kind = 0;
  std::int32_t number = -1; // of the invoice or receipt
  tLongDate date, due;
  Str<60> comment;
  Str<20> ourContact;
  Str<5> currency;                // of `change` and `balance`
  m4val change = m4val::blank();  // open invoices: the interest; else what the entry adds to the balance
  m4val balance = m4val::blank(); // open invoices: the open amount; else the balance after the entry
  // For open invoices only:
  std::int32_t daysLeft = 0, reminders = -1;

  // An invoice is overdue from the second day after its due date, as a payment on the last day needs time to arrive.
  // Amounts that the company owes the customer are never overdue.
  bool isOverdue() const { return daysLeft < -1 && balance > 0; }
};

// The open amounts of a customer, by the number of days that they are overdue. His money on account is deducted from
// `notDue`.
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

  // False if the customer's money on account covers all overdue invoices: the statement then does not ask for payment,
  // and leaves out interest.
  bool asks = true;
  void askForNothing();

  // Converts an amount in home currency to the currency of the statement.
  m4val inItsCurrency(const m4val &amount, const tLongDate &day) const;
};

// ---- open invoices --------------------------------------------------------------------------------------------------

// What the user can choose for the printed statements of open invoices, and for the report with the same content.
struct OpenInvoicesAsked {
  explicit OpenInvoicesAsked(const RcVc &spec)
      : choice(spec.Opt1), interestFrom(spec.SelDate1), onlyWhenOwing(spec.Opt2), inInvoiceCurrency(spec.Opt6) {}

  int choice;             // values/OpenInvoiceChoice.h
  tLongDate interestFrom; // no interest for earlier days; in Denmark, none at all if it is empty
  bool onlyWhenOwing;
  bool inInvoiceCurrency; // entries are in the currency of their invoice, sums in the customer's
  bool withCreditNotes = true;
  Str<60> objects;

  bool wants(const Statement &statement) const {
    return !statement.entries.empty() && !(onlyWhenOwing && statement.ageing.total.isZero());
  }
  // Whether to print the statement. It asks for payment, so at least one invoice has to be unpaid. If only overdue
  // invoices were chosen, their total has to be above zero, too.
  bool wantsPaper(const Statement &statement) const;
};

// The statement also has entries that lower the total: invoices that were paid too much, and money on account. If only
// overdue invoices were chosen, these entries alone make no statement.
Statement OpenInvoicesOf(const CustVc &customer, const OpenInvoicesAsked &asked);

// ---- a period -------------------------------------------------------------------------------------------------------

enum class ReceiptEntries { byInvoice, whole }; // an entry for each invoice that a receipt pays, or one for all of them

// All entries of a period, in the customer's currency. An entry belongs to the period of its posting date.
Statement MovementsOf(const CustVc &customer, const tLongDate &first, const tLongDate &last, ReceiptEntries receipts);

inline bool IsOfCategory(const CustVc &customer, std::string_view asked) {
  return asked.empty() || PStrCompare(customer.CustCat, asked) == 0;
}
