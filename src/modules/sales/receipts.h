// Receipts: what customers have paid, in rows of their own for every invoice.
//
// All rows for an invoice together are taken off its open amount: what was paid, the cash discount that was given, and
// what was written off.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "ledger/money/overpayments.h"
#include "modules/sales/invoices.h"
#include "registers/ReceiptVc.h"

namespace ReceiptRow {
constexpr std::int16_t payment = 1; // of an invoice, or on account (InvNr is NoInvoice)
constexpr std::int16_t discount = 5;
constexpr std::int16_t writeOff = 6;
} // namespace ReceiptRow

// Whether the row has an amount that was paid, given as a discount or written off. Other rows are texts, or were struck
// out.
inline bool Counts(const ReceiptVc::Row &row) {
  return !row.RowOff && (row.RowKind == ReceiptRow::payment || row.RowKind == ReceiptRow::discount ||
                         row.RowKind == ReceiptRow::writeOff);
}

// By how many days after its due date the invoice was paid, 0 when it was in time.
inline std::int32_t DaysLate(const tLongDate &paid, const tLongDate &due) {
  return std::max(DateDiffDays(paid, due), 0);
}

bool HasPayment(const ReceiptVc &receipt, std::int32_t invoice); // false if it has only a discount or a write-off

Posting PostingOf(const ReceiptVc &receipt);

RegisterRules ReceiptTyping();     // the rules that run when a field is typed
void TakeRate(ReceiptVc &receipt); // the exchange rate of its date
// Sets the exchange rate of a copied receipt. The user usually copies a receipt to return its money, or to move it to
// another invoice: then the copy gets the rate of the original. If it names none of the original's invoices and
// customers, it is for new money, and gets the rate of its own date.
void TakeRateOfCopy(ReceiptVc &receipt, const OpenedRecord &opened);
// Called when the user types another invoice number into a payment row. Returns true if the amount stays, because the
// customer has really paid it, such as a payment with a wrong reference in a bank file. Returns false if the program
// had only proposed the open amount of the old invoice.
bool KeepsItsAmount(const ReceiptVc &receipt, const ReceiptVc &before, int row, const OpenedRecord &opened);
// After the user has typed an invoice, the cursor can be in the row below, with the cash discount of that invoice.
// Returns true if he has typed the number of another invoice there. This is meant as the next payment.
bool BeginsNextPayment(const ReceiptVc &receipt, int row);

// The open amount of an invoice, less the amounts that the receipt already has for it. Blank when nothing is left.
m4val AmountLeftOpen(const ReceiptVc &receipt, std::int32_t invoice);

m4val OpenAmountOf(std::int32_t invoice); // 0 when it is paid
std::vector<PaidInvoice> InvoicesPaidBy(const ReceiptVc &draft);

// Splits every payment without an invoice number into one row for each open invoice of the customer. Credit notes are
// used up first. Then interest invoices are paid, then the others, beginning with the lowest number. What is left over
// is added to the last of them, or stays on account if nothing was open.
void SpreadPayments(ReceiptVc &receipt);
