// Receipts: what customers have paid, in rows of their own for every invoice.
//
// The rows of an invoice come to what is taken off its open amount: what was paid, the cash discount that was given, and
// what was written off.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "ledger/money/overpayments.h"
#include "modules/sales/invoices.h"
#include "registers/ReceiptVc.h"

namespace ReceiptRow {
constexpr std::int16_t payment = 1; // of an invoice, or on account: NoInvoice
constexpr std::int16_t discount = 5;
constexpr std::int16_t writeOff = 6;
} // namespace ReceiptRow

// Other rows are texts, or have been struck out.
inline bool Counts(const ReceiptVc::Row &row) {
  return !row.RowOff && (row.RowKind == ReceiptRow::payment || row.RowKind == ReceiptRow::discount ||
                         row.RowKind == ReceiptRow::writeOff);
}

// By how many days after its due date the invoice was paid, 0 when it was in time.
inline std::int32_t DaysLate(const tLongDate &paid, const tLongDate &due) {
  return std::max(DateDiffDays(paid, due), 0);
}

bool HasPayment(const ReceiptVc &receipt, std::int32_t invoice); // not only a discount or an amount written off

Posting PostingOf(const ReceiptVc &receipt);

RegisterRules ReceiptTyping();     // what follows from its fields
void TakeRate(ReceiptVc &receipt); // that of its day
// A copy with a minus takes money back, or moves it to another invoice, at the rate at which it came. One that names nothing of
// its original any more is about new money, at the rate of its day.
void TakeRateOfCopy(ReceiptVc &receipt, const OpenedRecord &opened);
// Another invoice was typed into a row that had its amount before, such as a payment with a wrong reference in a bank's file.
// What was proposed for the invoice that stood there goes with that.
bool KeepsItsAmount(const ReceiptVc &receipt, const ReceiptVc &before, int row, const OpenedRecord &opened);
// After an invoice the cursor stands in the row of its discount. Whoever types the next invoice there means to enter its
// payment, and not to give it away.
bool BeginsNextPayment(const ReceiptVc &receipt, int row);

// What is open of an invoice, less what the receipt has rows for. Blank when it is paid already.
m4val AmountLeftOpen(const ReceiptVc &receipt, std::int32_t invoice);

m4val OpenAmountOf(std::int32_t invoice); // 0 when it is paid
std::vector<PaidInvoice> InvoicesPaidBy(const ReceiptVc &draft);

// Makes one row for each open invoice of the customer out of every payment that names no invoice. Credits are used up
// first, then interest invoices are paid, then the others, from the lowest number. What is left over goes to the last of
// them, or stays on account when nothing was open.
void SpreadPayments(ReceiptVc &receipt);
