// Rules that run when a field of a payment to suppliers is typed. The number of an invoice fills in its supplier and
// its open amount.
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/typing/follow.h"
#include "modules/purchase/payments.h"
#include "modules/purchase/supplierpayments.h"
#include "registers/SupplierVc.h"

namespace {

using T = SuppPayVc;
using Row = SuppPayVc::Row;

void TakeInvoice(const SuppPayVc &payment, Row &row, const PurchInvVc &invoice) {
  const Str<60> name = Find<SupplierVc>(invoice.VECode)->Name;
  row.VECode = invoice.VECode;
  row.BankAccount = AccountToPay(payment, invoice);
  row.Objects = invoice.Objects;
  row.Comment = invoice.InvoiceNr.empty() ? name.str() : invoice.InvoiceNr.str() + ", " + name.str();
}

Record<PurchInvVc> InvoiceOf(const Row &row) {
  return IsOnAccount(row) ? Record<PurchInvVc>() : Find<PurchInvVc>(row.InvSerNr);
}

// The amount of a row is filled in with the whole open amount of its invoice.
Row Filled(const SuppPayVc &payment, Row row) {
  const auto invoice = InvoiceOf(row);
  // LeftToPay() has already subtracted this row's sum, so it is added back.
  row.Sum = invoice ? row.Sum + LeftToPay(payment, *invoice) : m4val::blank();
  return row;
}

// Fills in the row for the invoice whose number was typed, with its whole open amount.
void InvoiceTyped(SuppPayVc &payment, FieldRef cell) {
  const int place = cell.row;
  Row &row = RowsOf(payment)[place];
  const auto invoice = InvoiceOf(row);
  if (!invoice) return;
  TakeInvoice(payment, row, *invoice);
  if (place == 0 && invoice->CurncyCode != payment.CurncyCode) {
    payment.CurncyCode = invoice->CurncyCode;
    TakeRate(payment);
    cell.opened->forgetTyped(&T::ExchRate);
  }
  if (row.RowKind == PaymentRow::discount && !row.Sum.isBlank()) return;
  // `agreed` is the amount that the user has typed. It stays if it is a part of the open amount.
  const m4val agreed = Brought(*cell.opened, place, Filled, InCopies::anew)(&Row::Sum) ? m4val() : row.Sum;
  row.Sum = m4val::blank();
  row.Sum = LeftToPay(payment, *invoice);
  const bool isPart = agreed.isNegative() ? row.Sum <= agreed : agreed > 0 && agreed <= row.Sum;
  isPart ? void(row.Sum = agreed) : cell.opened->forgetTyped(&Row::Sum, place);
}

void SupplierTyped(const SuppPayVc &payment, Row &row) {
  if (const auto invoice = InvoiceOf(row); invoice && invoice->VECode == row.VECode)
    return TakeInvoice(payment, row, *invoice);
  row.BankAccount = AccountToPay(payment, row.VECode);
  row.Comment = Find<SupplierVc>(row.VECode)->Name;
}

} // namespace

// The totals are worked out here, and not by a function in `sumUp` (rules.h). That function would also run after the
// user has typed the bank amount (BasePayVal), and change it by some cents.
static void SupplierPaymentTyped(SuppPayVc &payment, const SuppPayVc &before, FieldRef field) {
  if (field == &T::PayMode) return PayModeTyped(payment, before, *field.opened);
  if (field == &Row::VECode) return SupplierTyped(payment, RowsOf(payment)[field.row]);
  if (field == &T::BasePayVal) return WorkOutRate(payment, 4, *field.opened);
  if (payment.TransDate.empty()) payment.TransDate = payment.RegDate;
  if (HasAgreedRate(payment, before, *field.opened) && field == &T::TransDate) return;
  if (field == &T::TransDate || field == &T::CurncyCode) TakeRate(payment);
  if (field == &Row::InvSerNr) InvoiceTyped(payment, field);
  SumRows(payment);
}

RegisterRules SupplierPaymentTyping() {
  return Rules<SuppPayVc>{
      .typed = SupplierPaymentTyped,
      .typedFields = {&T::TransDate, &T::PayMode, &T::CurncyCode, &T::ExchRate, &Row::InvSerNr, &Row::VECode, &Row::Sum,
                      &T::BankFee, &T::BasePayVal},
  };
}
