// Typing receipts. The number of an invoice brings its customer and what is open of it; a payment that comes in time leaves
// the cash discount to a row of its own.
#include "classes/sales.h"
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "modules/sales/door.h"
#include "modules/sales/receipts.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"

namespace {

using Row = ReceiptVc::Row;

void ShowSums(Window window, ReceiptVc &receipt) {
  SumRows(receipt);
  InvalidateWindowRecord(window);
}

void TakeRate(ReceiptVc &receipt) { receipt.ExchRate = GetExchangeRate(receipt.CurncyCode, receipt.TransDate); }

// ---- fields ---------------------------------------------------------------------------------------------------------

void FieldStored(Window window, ReceiptVc &receipt, FieldRef field) {
  if (field == &ReceiptVc::PayMode)
    if (const PayModesBlock *mode = PaymentModeOrFirst(receipt.PayMode)) receipt.Comment = mode->PMText;
  const bool hasNewRate = field == &ReceiptVc::TransDate || field == &ReceiptVc::CurncyCode;
  if (hasNewRate) TakeRate(receipt);
  if (field == &ReceiptVc::BankSum && !receipt.CurSum.isZero()) // the bank has told what it made of the amount
    receipt.ExchRate = RateFrom(receipt.BankSum + receipt.BankFee, receipt.CurSum, receipt.CurncyCode, 4);
  // Nothing else may sum again: the rate is too coarse to give back the cents of a bank amount that was typed.
  if (hasNewRate || field == &ReceiptVc::ExchRate || field == &ReceiptVc::BankFee) SumRows(receipt);
  InvalidateWindowRecord(window);
}

// ---- rows that pay --------------------------------------------------------------------------------------------------

Row &RowAt(ReceiptVc &receipt, int row) { return RowsOf(receipt)[row]; }

bool HasDiscountBelow(const ReceiptVc &receipt, int row) {
  const auto rows = RowsOf(receipt);
  return row + 1 < static_cast<int>(rows.size()) && rows[row + 1].RowKind == ReceiptRow::discount;
}

// What the customer may keep of the amount when he pays on that day.
m4val DiscountOn(const InvoiceVc &invoice, const m4val &amount, const tLongDate &day) {
  const auto open = Find<OpenInvVc>(invoice.SerNr);
  if (!open || invoice.CashDiscPrc.isZero() || day > open->RebDate) return 0;
  return MultiplyByRate(amount, invoice.CashDiscPrc);
}

// The row pays the amount, but for a discount in a row below it.
void PayInvoice(Window window, ReceiptVc &receipt, int row, const InvoiceVc &invoice, const m4val &amount) {
  const bool hasRoom = MatrixRowCount(window) < MatrixMaxRows(window);
  const m4val discount = hasRoom ? DiscountOn(invoice, amount, RowAt(receipt, row).PaidDate) : 0;
  RowAt(receipt, row).RecVal = discount.isZero() ? amount : amount - discount;
  if (discount.isZero()) return;
  InsertMatrixRow(window, row + 1, ReceiptRow::discount);
  const Row &payment = RowAt(receipt, row);
  Row &below = RowAt(receipt, row + 1);
  below.InvNr = payment.InvNr;
  below.CustCode = payment.CustCode;
  below.Spec = payment.Spec;
  below.RecVal = discount;
}

bool TakeCustomerOfInvoice(Row &row, const Record<InvoiceVc> &invoice) {
  if (!invoice) {
    desktop->machine.beep();
    return false;
  }
  row.CustCode = invoice->CustCode;
  row.Spec = invoice->Addr0;
  return true;
}

// The first row decides on the currency of the receipt.
void TakeCurrency(ReceiptVc &receipt, int row, const InvoiceVc &invoice) {
  if (invoice.CurncyCode == receipt.CurncyCode) return;
  if (row > 0) return ShowLangMessage(msg::WrongCurrency);
  receipt.CurncyCode = invoice.CurncyCode;
  TakeRate(receipt);
}

void InvoiceTyped(Window window, ReceiptVc &receipt, int row) {
  // The discount on the invoice that stood here goes with it.
  if (HasDiscountBelow(receipt, row) && !HasPayment(receipt, RowAt(receipt, row + 1).InvNr))
    DeleteMatrixRow(window, row + 1);
  Row &payment = RowAt(receipt, row);
  payment.PaidDate = receipt.TransDate;
  payment.RecVal = m4val::blank();
  if (payment.InvNr == NoInvoice) return;
  const auto invoice = Find<InvoiceVc>(payment.InvNr);
  if (!TakeCustomerOfInvoice(payment, invoice)) return;
  TakeCurrency(receipt, row, *invoice);
  PayInvoice(window, receipt, row, *invoice, AmountLeftOpen(receipt, payment.InvNr));
}

// An invoice that was to be paid in full on another day may have a discount now.
void DayTyped(Window window, ReceiptVc &receipt, int row) {
  Row &payment = RowAt(receipt, row);
  if (payment.InvNr == NoInvoice || HasDiscountBelow(receipt, row)) return;
  const bool paysAll = AmountLeftOpen(receipt, payment.InvNr).isZero();
  if (paysAll) PayInvoice(window, receipt, row, *Find<InvoiceVc>(payment.InvNr), m4val(payment.RecVal));
}

void CustomerTyped(ReceiptVc &receipt, int row) {
  Row &payment = RowAt(receipt, row);
  if (payment.InvNr != NoInvoice) return;
  const auto customer = Find<CustVc>(payment.CustCode);
  if (!customer) return desktop->machine.beep();
  payment.Spec = customer->Name;
  payment.PaidDate = receipt.TransDate;
  payment.RecVal = 0;
}

m4val amountBefore; // of the row whose amount was entered last
void AmountFocused(Window, ReceiptVc &receipt, FieldRef field) {
  if (field.isCell() && field == &Row::RecVal) amountBefore = RowAt(receipt, field.row).RecVal;
}

// Another amount has no discount. The same one below zero takes the payment back, and its discount with it.
void AmountTyped(Window window, ReceiptVc &receipt, int row) {
  const Row &payment = RowAt(receipt, row);
  const bool isTurned = !payment.RecVal.isZero() && payment.RecVal == -std::exchange(amountBefore, payment.RecVal);
  if (!HasDiscountBelow(receipt, row) || RowAt(receipt, row + 1).InvNr != payment.InvNr) return;
  Row &discount = RowAt(receipt, row + 1);
  if (isTurned)
    discount.RecVal = -discount.RecVal;
  else
    DeleteMatrixRow(window, row + 1);
}

void PaymentStored(Window window, ReceiptVc &receipt, FieldRef field) {
  if (field == &Row::InvNr) InvoiceTyped(window, receipt, field.row);
  if (field == &Row::PaidDate) DayTyped(window, receipt, field.row);
  if (field == &Row::CustCode) CustomerTyped(receipt, field.row);
  if (field == &Row::RecVal) AmountTyped(window, receipt, field.row);
  Row &payment = RowAt(receipt, field.row);
  const auto invoice = payment.InvNr == NoInvoice ? Record<InvoiceVc>() : Find<InvoiceVc>(payment.InvNr);
  payment.DaysLate = invoice ? DaysLate(payment.PaidDate, invoice->PayDate) : -1;
}

// ---- discounts and amounts written off ------------------------------------------------------------------------------

// They take what the payments leave open.
void FillAdjustment(ReceiptVc &receipt, int row) {
  Row &adjustment = RowAt(receipt, row);
  adjustment.RecVal = m4val::blank();
  if (TakeCustomerOfInvoice(adjustment, Find<InvoiceVc>(adjustment.InvNr)))
    adjustment.RecVal = AmountLeftOpen(receipt, adjustment.InvNr);
}

// After an invoice the cursor stands in the row of its discount. Whoever types the next invoice there means to enter its
// payment, and not to give it away.
bool BeginsNextPayment(const ReceiptVc &receipt, int row) {
  const auto rows = RowsOf(receipt);
  return row > 0 && rows[row].RowKind == ReceiptRow::discount && rows[row - 1].RowKind == ReceiptRow::payment &&
         rows[row - 1].InvNr != NoInvoice && rows[row].InvNr != NoInvoice && rows[row].InvNr != rows[row - 1].InvNr &&
         !HasPayment(receipt, rows[row].InvNr);
}

void AdjustmentNumberTyped(Window window, ReceiptVc &receipt, int row) {
  if (!BeginsNextPayment(receipt, row)) return FillAdjustment(receipt, row);
  const std::int32_t next = std::exchange(RowAt(receipt, row).InvNr, RowAt(receipt, row - 1).InvNr);
  if (MatrixRowCount(window) >= MatrixMaxRows(window)) return ShowLangMessage(msg::TooManyRows);
  InsertMatrixRow(window, row + 1, ReceiptRow::payment);
  RowAt(receipt, row + 1).InvNr = next;
  PaymentStored(window, receipt, {.offset = OffsetOf(&Row::InvNr), .row = row + 1});
}

void AddAdjustment(Window window, ReceiptVc &receipt, int kind) {
  const int focus = WindowFocusField(window), current = WindowCurrentRow(window);
  if (WindowRecordState(window) == RecordState::view) LockRecordForEdit(window);
  if (WindowRecordState(window) == RecordState::view || MatrixRowCount(window) >= MatrixMaxRows(window)) return;
  TrimMatrixRows(window);
  int row = MatrixRowCount(window);
  if (current >= 0 && current < row) row = RowAt(receipt, current).InvNr == NoInvoice ? current : current + 1;
  InsertMatrixRow(window, row, kind);
  if (row > 0) {
    const Row &above = RowAt(receipt, row - 1);
    RowAt(receipt, row).InvNr = above.InvNr;
    RowAt(receipt, row).PaidDate = above.PaidDate;
    FillAdjustment(receipt, row);
  }
  ShowSums(window, receipt);
  FocusField(window, focus);
}

// ---- the window -----------------------------------------------------------------------------------------------------

void Stored(Window window, ReceiptVc &receipt, FieldRef field, bool changed) {
  if (field == &ReceiptVc::TransDate && IsDateBeforeSecondLock(receipt.TransDate, ReceiptVc::number))
    ShowLangMessage(msg::DateBeforeSecondLock);
  if (!changed) return;
  if (!field.isCell()) return FieldStored(window, receipt, field);
  if (RowAt(receipt, field.row).RowKind == ReceiptRow::payment)
    PaymentStored(window, receipt, field);
  else if (field == &Row::InvNr)
    AdjustmentNumberTyped(window, receipt, field.row);
  ShowSums(window, receipt);
}

void MenuItem(Window window, ReceiptVc &receipt, int item) {
  if (item == 1) AddAdjustment(window, receipt, ReceiptRow::discount);
  if (item == 2) AddAdjustment(window, receipt, ReceiptRow::writeOff);
}

bool MayChangeRows(Window window, ReceiptVc &, int) { return !Loaded<ReceiptVc>(window).OKFlag; }

} // namespace

std::span<const WindowRules> ReceiptWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ReceiptVc>{
          .windowClass = ReceiptClass,
          .mayInsertRow = MayChangeRows,
          .mayDeleteRow = MayChangeRows,
          .fieldFocused = AmountFocused,
          .fieldStored = Stored,
          .rowsChanged = [](Window window, ReceiptVc &receipt, int) { ShowSums(window, receipt); },
          .menuItem = MenuItem,
      },
  };
  return rules;
}
