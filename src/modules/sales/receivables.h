// What settles the invoices of customers, and what is left of them. `day` is compared with the dates on which documents
// were posted, so that the amounts agree with the ledger of that day.
#pragma once

#include "ledger/books/objects.h"
#include "ledger/money/settlement.h"
#include "registers/InvoiceVc.h"
#include "registers/ReceiptVc.h"
#include "registers/TransactionVc.h"

#include <vector>

// What was open of an approved invoice before anything settled it, in its currency. 0 if it is paid at once, and for a
// credit note, which lowers the open amount of its invoice instead. Only a credit note without an invoice has an open
// amount of its own, which is below 0.
m4val OpenedBy(const InvoiceVc &invoice);

// The credit notes for the invoice, then its receipts, up to `day` or until now.
std::vector<Settlement> SettlementsOf(const InvoiceVc &invoice, const tLongDate &day = {});
// The sum of the settlements that lower the open amount. Credit notes for a cash invoice are left out: their money is
// paid out at once.
m4val SettledBy(const std::vector<Settlement> &settlements, const InvoiceVc &invoice);

// Total and VAT of an invoice, less those of its credit notes.
struct Uncredited {
  m4val total, vat;
  m4val roundOff; // rounding, which is a part of `total`
};
Uncredited LessCreditNotes(const InvoiceVc &invoice);
// Whether the draft of a credit note takes back more than its invoice has left after the approved credit notes. A draft
// with amounts below 0 takes back an earlier credit note.
bool CreditsTooMuch(const InvoiceVc &draft);

// Only payments, without discounts: one for each row, sorted by payment date. Below 0 if a payment was taken back.
struct PaymentOfInvoice {
  tLongDate day;
  m4val amount;
};
std::vector<PaymentOfInvoice> PaymentsOf(const InvoiceVc &invoice);
// What a customer has paid on account in that currency: each payment with its date, sorted by date.
std::vector<PaymentOfInvoice> PaymentsOnAccount(std::string_view customer, std::string_view currency);

// What a customer has paid on account, and what is not used yet. Currencies in which nothing is left are missing.
struct MoneyOnAccount {
  Str<5> currency;
  m4val amount, home;
};
std::vector<MoneyOnAccount> MoneyOnAccountOf(std::string_view customer, const tLongDate &day = {});
// The money that a customer has on account in the currency of `receipt`, without that receipt itself. If the receipt is
// posted again, later receipts are left out, too.
PaidInAdvance MoneyOnAccountFor(const ReceiptVc &receipt, std::string_view customer);

// The objects with which an invoice was posted on its receivables account. What lowers the open amount is posted with
// the same objects, even if the settings have changed since.
ObjectList ObjectsOfClaim(const InvoiceVc &invoice);
// The objects for postings that concern the invoice as a whole, such as a write-off: the objects that all its rows have
// in common, and for the other object types, those in its header.
ObjectList ObjectsOfWhole(const InvoiceVc &invoice);

// What is still owed on an invoice according to the ledger. A receipt or credit note calls take() for the value in home
// currency that it has to take off the receivables account. The values are rounded so that the account comes to exactly
// 0 when the invoice is paid.
class PostedClaim {
public:
  // Leaves out `transaction` itself, as it may be a posting that is made again.
  PostedClaim(const InvoiceVc &invoice, const TransactionVc &transaction);
  m4val take(const m4val &amount); // returns home currency

private:
  m4val rate_, left_;
};
