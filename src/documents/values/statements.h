// Customer statements. A statement lists either the open invoices with their interest, or all entries of a period.
//
// All totals of a statement are in one currency. An amount in another currency is converted in two steps: to home
// currency at the exchange rate of its document, and from there to the currency of the statement, at the rate on the
// date of the document.
#pragma once

#include "registers/CustVc.h"
#include "registers/RcVc.h"

#include <vector>

// The kinds of entries in a statement, besides the kinds of invoices (values/InvoiceKind.h).
namespace StatementKind {
constexpr std::int16_t creditOfCashInvoice = -3, payment = 6, onAccount = 7;
}

struct StatementEntry {
  std::int16_t kind = 0;
  std::int32_t number = -1; // number of the invoice or receipt
  tLongDate date, due;
  Str<60> comment;
  Str<20> ourContact;
  Str<5> currency; // of `change` and `balance`
  // In a statement of open invoices: the interest. In a statement for a period: what the entry adds to the balance.
  m4val change = m4val::blank();
  // In a statement of open invoices: the open amount. In a statement for a period: the balance after the entry.
  m4val balance = m4val::blank();
  // Only in a statement of open invoices:
  std::int32_t daysLeft = 0, reminders = -1;

  // An invoice is overdue from the second day after its due date, as a payment on the last day needs time to arrive.
  // Amounts that the company owes the customer are never overdue.
  bool isOverdue() const { return daysLeft < -1 && balance > 0; }
};

// What a customer owes: the total, what is not due yet, and what is overdue by up to 15, 30, 60 or more days. Money
// that he has paid in advance is deducted from `notDue`.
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

  // False if the customer has already paid enough in advance to cover his overdue invoices. The statement then asks for
  // no payment, and has no interest.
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

  int choice; // which invoices are listed: a value of OpenInvoiceChoice
  // No interest is charged for days before this date.
  tLongDate interestFrom;
  bool onlyWhenOwing;
  bool inInvoiceCurrency; // each entry is in the currency of its invoice, the totals are in the customer's
  bool withCreditNotes = true;
  Str<60> objects;

  bool wants(const Statement &statement) const {
    return !statement.entries.empty() && !(onlyWhenOwing && statement.ageing.total.isZero());
  }
  // Whether to print the statement. It asks for payment, so at least one invoice has to be unpaid. If only overdue
  // invoices were chosen, their total has to be above zero, too.
  bool wantsPaper(const Statement &statement) const;
};

// Returns a statement with the customer's open invoices, and with money that the company owes him.
Statement OpenInvoicesOf(const CustVc &customer, const OpenInvoicesAsked &asked);

// ---- a period -------------------------------------------------------------------------------------------------------

// How receipts are listed: an entry for each invoice that a receipt pays, or one for the whole receipt.
enum class ReceiptEntries { byInvoice, whole };

// Returns the statement of all invoices and receipts that were posted in a period, in the customer's currency.
Statement MovementsOf(const CustVc &customer, const tLongDate &first, const tLongDate &last, ReceiptEntries receipts);

inline bool IsOfCategory(const CustVc &customer, std::string_view asked) {
  return asked.empty() || PStrCompare(customer.CustCat, asked) == 0;
}
