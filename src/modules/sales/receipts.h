// Receipts: what customers have paid. A row lowers the open amount of one invoice: by a payment, a cash discount or a
// write-off. A payment without an invoice is kept on account.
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
// Users copy a receipt to pay its money back, or to assign it to another invoice. Then the copy keeps the exchange rate
// of the original. If the copy is a new payment, it gets the exchange rate of its date.
void TakeRateOfCopy(ReceiptVc &receipt, const OpenedRecord &opened);
// Whether a payment keeps its amount when the user types another invoice number. If the program has filled in the
// amount, it is replaced by the open amount of the new invoice.
bool KeepsItsAmount(const ReceiptVc &receipt, const ReceiptVc &before, int row, const OpenedRecord &opened);
// Whether the user has overwritten the invoice number in the row of a cash discount. By this, he begins a new payment,
// which gets a row of its own.
bool BeginsNextPayment(const ReceiptVc &receipt, int row);

// The open amount of an invoice, less the amounts that the receipt already has for it. Blank when nothing is left.
m4val AmountLeftOpen(const ReceiptVc &receipt, std::int32_t invoice);

m4val OpenAmountOf(std::int32_t invoice); // 0 when it is paid
std::vector<PaidInvoice> InvoicesPaidBy(const ReceiptVc &draft);

// Splits every payment without an invoice number into one row for each open invoice of the customer.
void SpreadPayments(ReceiptVc &receipt);
