// The receipts and credit notes that have settled the invoices of customers, and what is left to pay. With a `day`,
// only documents that were posted up to that day are counted, so that the amounts agree with the ledger.
#pragma once

#include "ledger/books/objects.h"
#include "ledger/money/settlement.h"
#include "registers/InvoiceVc.h"
#include "registers/ReceiptVc.h"
#include "registers/TransactionVc.h"

#include <vector>

// The open amount of an invoice when it was approved, in its currency. 0 if it had none: a cash invoice, or a credit
// note for an invoice. Below 0 for a credit note without an invoice.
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
// Whether this draft of a credit note credits more than its invoice has left after the approved credit notes.
bool CreditsTooMuch(const InvoiceVc &draft);

// A payment of an invoice, without discounts. Below 0 if the payment was taken back. Lists of them are sorted by
// payment date.
struct PaymentOfInvoice {
  tLongDate day;
  m4val amount;
};
std::vector<PaymentOfInvoice> PaymentsOf(const InvoiceVc &invoice);
// What a customer has paid on account in that currency: each payment with its date, sorted by date.
std::vector<PaymentOfInvoice> PaymentsOnAccount(std::string_view customer, std::string_view currency);

// The money that a customer has paid on account (without an invoice) and that no invoice has used yet, in one currency.
// If nothing is left in a currency, there is no entry for it.
struct MoneyOnAccount {
  Str<5> currency;
  m4val amount, home;
};
std::vector<MoneyOnAccount> MoneyOnAccountOf(std::string_view customer, const tLongDate &day = {});
// The money that a customer has on account in the currency of `receipt`, without that receipt itself. If the receipt is
// already approved, only earlier receipts are counted.
PaidInAdvance MoneyOnAccountFor(const ReceiptVc &receipt, std::string_view customer);

// The objects (such as cost centres) with which an invoice was posted on its receivables account. Its payments and
// credit notes are posted with the same ones, even if the settings have changed since.
ObjectList ObjectsOfClaim(const InvoiceVc &invoice);
// The objects (such as cost centres) for postings that concern the whole invoice, such as a write-off: those that all
// its rows have in common, and those of its header.
ObjectList ObjectsOfWhole(const InvoiceVc &invoice);

// What is still owed on an invoice according to the ledger.
class PostedClaim {
public:
  // Adds up all payments in the ledger except `transaction`, which is being posted now.
  PostedClaim(const InvoiceVc &invoice, const TransactionVc &transaction);
  // Subtracts a payment or credit note. Returns its amount in home currency. Rounding differences between several
  // payments are corrected, so that a paid invoice leaves no cents on the receivables account.
  m4val take(const m4val &amount);

private:
  m4val rate_, left_;
};
