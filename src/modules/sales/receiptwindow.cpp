// The window in which users enter receipts. When an invoice is paid in time, it inserts a row for the cash discount.
#include "classes/sales.h"
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "ledger/money/cashdiscount.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/periods.h"
#include "ledger/typing/follow.h"
#include "messages/Common.h"
#include "modules/sales/door.h"
#include "modules/sales/receipts.h"
#include "modules/sales/setoff.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"

namespace {

using Row = ReceiptVc::Row;

void ShowSums(Window window, ReceiptVc &receipt) {
  SumRows(receipt);
  InvalidateWindowRecord(window);
}

Row &RowAt(ReceiptVc &receipt, int row) { return RowsOf(receipt)[row]; }

bool HasDiscountBelow(const ReceiptVc &receipt, int row) {
  const auto rows = RowsOf(receipt);
  return row + 1 < static_cast<int>(rows.size()) && rows[row + 1].RowKind == ReceiptRow::discount;
}

// The cash discount that the customer may deduct from the amount if he pays on that day.
m4val DiscountOn(const InvoiceVc &invoice, const m4val &amount, const tLongDate &day) {
  const auto open = Find<OpenInvVc>(invoice.SerNr);
  if (!open || invoice.CashDiscPrc.isZero() || day > open->RebDate) return 0;
  return amount - LessCashDiscount(invoice, amount);
}

// Inserts a row for the discount below the payment. Returns false if there is no discount, or no room for the row.
// Money that is only moved from another invoice gets no discount.
bool AddDiscount(Window window, ReceiptVc &receipt, int row, const m4val &discount) {
  if (discount.isZero() || OnlyMovesMoney(receipt) || MatrixRowCount(window) >= MatrixMaxRows(window)) return false;
  InsertMatrixRow(window, row + 1, ReceiptRow::discount);
  const Row &payment = RowAt(receipt, row);
  Row &below = RowAt(receipt, row + 1);
  below.InvNr = payment.InvNr;
  below.CustCode = payment.CustCode;
  below.Spec = payment.Spec;
  below.RecVal = discount;
  return true;
}

// Moves the cash discount from the payment to a row of its own.
void SplitDiscount(Window window, ReceiptVc &receipt, int row, const InvoiceVc &invoice) {
  const m4val discount = DiscountOn(invoice, RowAt(receipt, row).RecVal, RowAt(receipt, row).PaidDate);
  if (AddDiscount(window, receipt, row, discount)) RowAt(receipt, row).RecVal -= discount;
}

// If exactly the cash discount is left open, the customer has already deducted it. The discount then gets a row of its
// own.
void FindDiscount(Window window, ReceiptVc &receipt, int row, const InvoiceVc &invoice) {
  const Row &payment = RowAt(receipt, row);
  const m4val left = AmountLeftOpen(receipt, payment.InvNr);
  if (!left.isBlank() && left == DiscountOn(invoice, payment.RecVal + left, payment.PaidDate))
    AddDiscount(window, receipt, row, left);
}

void InvoiceTyped(Window window, ReceiptVc &receipt, const ReceiptVc &before, int row) {
  // If the row below has the cash discount for the invoice number that stood here before, it is deleted.
  if (HasDiscountBelow(receipt, row) && !HasPayment(receipt, RowAt(receipt, row + 1).InvNr))
    DeleteMatrixRow(window, row + 1);
  if (RowAt(receipt, row).InvNr == NoInvoice) return;
  const auto invoice = Find<InvoiceVc>(RowAt(receipt, row).InvNr);
  if (!invoice) return desktop->machine.beep();
  if (!IsSameCurrency(invoice->CurncyCode, receipt.CurncyCode)) ShowLangMessage(msg::WrongCurrency);
  (KeepsItsAmount(receipt, before, row, OpenedIn(window)) ? FindDiscount : SplitDiscount)(window, receipt, row,
                                                                                          *invoice);
}

// Called when the payment date of a row has changed. If the row pays its invoice in full, the customer may get a cash
// discount on the new date.
void DayTyped(Window window, ReceiptVc &receipt, int row) {
  const Row &payment = RowAt(receipt, row);
  if (payment.InvNr == NoInvoice || HasDiscountBelow(receipt, row)) return;
  const bool paysAll = AmountLeftOpen(receipt, payment.InvNr).isZero();
  if (paysAll) SplitDiscount(window, receipt, row, *Find<InvoiceVc>(payment.InvNr));
}

// A new date of the receipt also changes the payment date in its rows. So cash discounts are worked out again: on the
// new date there may be none.
void DateTyped(Window window, ReceiptVc &receipt, const ReceiptVc &before) {
  const m4val sum = receipt.CurSum, atBank = receipt.BankSum;
  for (int row = static_cast<int>(RowsOf(before).size()); row-- > 0;) {
    const tLongDate dayBefore = RowsOf(before)[row].PaidDate;
    Row &payment = RowAt(receipt, row);
    if (payment.RowKind != ReceiptRow::payment || payment.PaidDate == dayBefore) continue;
    if (HasDiscountBelow(receipt, row)) {
      const m4val discount = RowAt(receipt, row + 1).RecVal, full = payment.RecVal + discount;
      if (discount != DiscountOn(*Find<InvoiceVc>(payment.InvNr), full, dayBefore)) continue;
      payment.RecVal = full;
      DeleteMatrixRow(window, row + 1);
    }
    DayTyped(window, receipt, row);
  }
  ShowSums(window, receipt);
  // ShowSums() has worked out BankSum again. If the sum of the rows is unchanged, BankSum stays as the bank has
  // reported it.
  if (receipt.CurSum == sum) receipt.BankSum = atBank;
}

// If the user types another amount, the row with its cash discount is deleted. If he only adds a minus to the amount,
// he takes the payment back. Then the discount gets a minus, too.
void AmountTyped(Window window, ReceiptVc &receipt, const ReceiptVc &before, int row) {
  const Row &payment = RowAt(receipt, row);
  const bool isTurned = !payment.RecVal.isZero() && payment.RecVal == -RowBefore(before, row).RecVal;
  if (!HasDiscountBelow(receipt, row) || RowAt(receipt, row + 1).InvNr != payment.InvNr) return;
  Row &discount = RowAt(receipt, row + 1);
  if (isTurned)
    discount.RecVal = -discount.RecVal;
  else
    DeleteMatrixRow(window, row + 1);
}

void PaymentStored(Window window, ReceiptVc &receipt, const ReceiptVc &before, FieldRef field) {
  const Row &payment = RowAt(receipt, field.row);
  if (field == &Row::CustCode && payment.InvNr == NoInvoice && !Exists<CustVc>(payment.CustCode))
    desktop->machine.beep();
  if (field == &Row::InvNr) InvoiceTyped(window, receipt, before, field.row);
  if (field == &Row::PaidDate) DayTyped(window, receipt, field.row);
  if (field == &Row::RecVal) AmountTyped(window, receipt, before, field.row);
}

// ---- discounts and amounts written off ------------------------------------------------------------------------------
// When the user adds a row for a discount or a write-off, it gets the amount that is still open on the invoice.

FieldRef InvoiceCell(int row) { return {.offset = OffsetOf(&Row::InvNr), .row = row}; }

void AdjustmentNumberTyped(Window window, ReceiptVc &receipt, int row) {
  if (!BeginsNextPayment(receipt, row)) {
    if (!Exists<InvoiceVc>(RowAt(receipt, row).InvNr)) desktop->machine.beep();
    return;
  }
  const std::int32_t next = std::exchange(RowAt(receipt, row).InvNr, RowAt(receipt, row - 1).InvNr);
  if (MatrixRowCount(window) >= MatrixMaxRows(window)) return ShowLangMessage(msg::TooManyRows);
  InsertMatrixRow(window, row + 1, ReceiptRow::payment);
  RowAt(receipt, row + 1).InvNr = next;
  FollowAgain(window, InvoiceCell(row + 1));
  InvoiceTyped(window, receipt, receipt, row + 1);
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
    FollowAgain(window, InvoiceCell(row));
  }
  ShowSums(window, receipt);
  FocusField(window, focus);
}

// ---- the window -----------------------------------------------------------------------------------------------------

void RememberOpen(Window window, const Row &row, FieldRef typed) {
  auto &seen = NotesOf<SeenOpen>(window);
  if (typed == &Row::InvNr || (typed == &Row::RecVal && !seen.contains(row.InvNr)))
    seen.insert_or_assign(row.InvNr, OpenAmountOf(row.InvNr));
}

// Called before payments are split over the open invoices of their customers. Remembers the open amounts of these
// invoices.
void RememberOpenOfPayers(Window window, const ReceiptVc &receipt) {
  for (const Row &row : RowsOf(receipt))
    if (row.InvNr == NoInvoice)
      for (const auto &open : Walk(OpenInvVc::By::CustCode, row.CustCode))
        NotesOf<SeenOpen>(window).insert_or_assign(open->InvNr, open->OpenVal);
}

void RowStored(Window window, ReceiptVc &receipt, const ReceiptVc &before, FieldRef field) {
  RememberOpen(window, RowAt(receipt, field.row), field);
  if (RowAt(receipt, field.row).RowKind == ReceiptRow::payment)
    PaymentStored(window, receipt, before, field);
  else if (field == &Row::InvNr)
    AdjustmentNumberTyped(window, receipt, field.row);
  ShowSums(window, receipt);
}

void Stored(Window window, const ReceiptVc &receipt, const ReceiptVc &before, FieldRef field, bool changed) {
  if (field == &ReceiptVc::TransDate && IsDateBeforeSecondLock(receipt.TransDate, ReceiptVc::number))
    ShowLangMessage(msg::DateBeforeSecondLock);
  if (changed && field == &ReceiptVc::TransDate) DateTyped(window, Shown<ReceiptVc>(window), before);
  if (changed && field.isCell()) RowStored(window, Shown<ReceiptVc>(window), before, field);
}

void MenuItem(Window window, ReceiptVc &receipt, int item) {
  if (item == 1) AddAdjustment(window, receipt, ReceiptRow::discount);
  if (item == 2) AddAdjustment(window, receipt, ReceiptRow::writeOff);
  if (item == 3) RememberOpenOfPayers(window, receipt);
}

// Asks for confirmation if an invoice would be overpaid because its open amount has changed since its number was typed.
bool MayStore(Window window, ReceiptVc &receipt) {
  // Only an approval lowers open amounts, so drafts are not checked.
  return !receipt.OKFlag || Loaded<ReceiptVc>(window).OKFlag ||
         MayPayAsSeen(InvoicesPaidBy(receipt), NotesOf<SeenOpen>(window));
}

void RowsChanged(Window window, ReceiptVc &receipt, int) {
  TakeRateOfCopy(receipt, OpenedIn(window));
  ShowSums(window, receipt);
}

bool MayChangeRows(Window window, ReceiptVc &, int) { return !Loaded<ReceiptVc>(window).OKFlag; }

} // namespace

std::span<const WindowRules> ReceiptWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ReceiptVc>{
          .windowClass = ReceiptClass,
          .mayInsertRow = MayChangeRows,
          .mayDeleteRow = MayChangeRows,
          .mayStore = MayStore,
          .fieldStoredAfter = Stored,
          .rowsChanged = RowsChanged,
          .menuItem = MenuItem,
      },
  };
  return rules;
}
