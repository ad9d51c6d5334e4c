// What settles customers' invoices, and what that leaves of them. Days are those on which documents were posted, so that the
// amounts agree with the ledger of that day.
#pragma once

#include "ledger/books/objects.h"
#include "ledger/money/settlement.h"
#include "registers/InvoiceVc.h"
#include "registers/ReceiptVc.h"
#include "registers/TransactionVc.h"

#include <vector>

// What was open of an approved invoice before anything settled it, in its currency. Nothing when it is paid at once, or is a
// credit note: that takes from the invoice that it credits, and stands for itself, below zero, only when there is none.
m4val OpenedBy(const InvoiceVc &invoice);

// The credit notes for it, then the receipts, up to that day or until now.
std::vector<Settlement> SettlementsOf(const InvoiceVc &invoice, const tLongDate &day = {});
// What they take from it. The money for a credited cash invoice went back at once.
m4val SettledBy(const std::vector<Settlement> &settlements, const InvoiceVc &invoice);

// Its total and VAT, less those of the credit notes for it.
struct Uncredited {
  m4val total, vat;
  m4val roundOff; // in the total
};
Uncredited LessCreditNotes(const InvoiceVc &invoice);
// Beside the credit notes that are approved it takes back more than its invoice has. With a minus it takes back one of them.
bool CreditsTooMuch(const InvoiceVc &draft);

// Only what was paid, row by row, in the order of the days on which it was. Below zero it was taken back.
struct PaymentOfInvoice {
  tLongDate day;
  m4val amount;
};
std::vector<PaymentOfInvoice> PaymentsOf(const InvoiceVc &invoice);
// The same for what a customer has paid without an invoice.
std::vector<PaymentOfInvoice> PaymentsOnAccount(std::string_view customer, std::string_view currency);

// What a customer has paid without an invoice and not used since. Currencies in which nothing is left are not there.
struct MoneyOnAccount {
  Str<5> currency;
  m4val amount, home;
};
std::vector<MoneyOnAccount> MoneyOnAccountOf(std::string_view customer, const tLongDate &day = {});
// The same in the currency of a receipt, as that finds it.
PaidInAdvance MoneyOnAccountFor(const ReceiptVc &receipt, std::string_view customer);

// Under which an invoice is owed: what takes from it does so under the same, whatever the settings want by now.
ObjectList ObjectsOfClaim(const InvoiceVc &invoice);
// What is booked about an invoice as a whole, such as a write-off, is about the objects on which its rows agree, or else its
// own.
ObjectList ObjectsOfWhole(const InvoiceVc &invoice);

// What is owed on an invoice according to the ledger, as receipts and credit notes take parts of it away. In home currency
// an invoice stays at its own rate (ChangeOpen in ledger/money/amounts.h).
class PostedClaim {
public:
  // As it is without that transaction, which may be one that is made again.
  PostedClaim(const InvoiceVc &invoice, const TransactionVc &transaction);
  m4val take(const m4val &amount); // the answer is in home currency

private:
  m4val rate_, left_;
};
