// Windows of payments to suppliers and to persons: warnings, and rows that are inserted for the user, such as cash
// discounts. Rules that also apply to text files are in supplierpaymenttyping.cpp and personpayments.cpp.
#include "classes/payroll.h"
#include "classes/purchase.h"
#include "classes/system.h"
#include "core/namelist.h"
#include "core/services.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "modules/purchase/door.h"
#include "modules/purchase/payments.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/purchase/typing.h"
#include "windows/lists/choices.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"
#include "windows/records/typing.h"

namespace {

// ---- both kinds of payments -----------------------------------------------------------------------------------------

template <class T> void ShowSums(Window window, T &payment, int = 0) {
  SumRows(payment);
  InvalidateWindowRecord(window);
}

template <class T> bool MayUseControl(Window, T &payment, FieldRef control) {
  const bool may = control != &T::OKFlag || payment.ApprovedFlag || payment.OKFlag;
  if (!may) ShowLangMessage(msg::ApproveBeforePosting);
  return may;
}
template <class T> bool MayDeleteRow(Window window, T &, int) { return !StoredFlag(window, &T::ApprovedFlag); }
// Until the payment is posted, the user can strike out a row that the bank has not paid.
template <class T> bool MayStrikeOutRow(Window window, T &, int) { return !StoredFlag(window, &T::OKFlag); }

// If the user leaves the date empty, FollowAgain() sets it to the date of registration.
template <class T> void DateStored(Window window, const T &payment, FieldRef field, bool changed) {
  if (payment.TransDate.empty()) FollowAgain(window, field);
  if (changed) WarnOfSecondLock(payment);
}

// ---- payments to suppliers ------------------------------------------------------------------------------------------

using Row = SuppPayVc::Row;

Row &RowAt(SuppPayVc &payment, int row) { return RowsOf(payment)[row]; }

// When another invoice is typed into a row, deletes the row below with the cash discount on the old invoice.
void DropOldDiscount(Window window, SuppPayVc &payment, int row) {
  if (RowAt(payment, row).RowKind != PaymentRow::payment || row + 1 >= MatrixRowCount(window)) return;
  const Row &below = RowAt(payment, row + 1);
  if (below.RowKind == PaymentRow::discount && !HasRowFor(payment, below.InvSerNr, PaymentRow::payment))
    DeleteMatrixRow(window, row + 1);
}

// If the user has typed an invoice into the row of a cash discount, moves it to a new row. Returns the index of the
// invoice's row, or -1 if no row can be added.
int RowOfNextPayment(Window window, SuppPayVc &payment, FieldRef typed) {
  const auto rows = RowsOf(payment);
  const int place = typed.row;
  const bool isNext = place > 0 && rows[place].RowKind == PaymentRow::discount &&
                      rows[place - 1].RowKind == PaymentRow::payment && !IsOnAccount(rows[place]) &&
                      rows[place].InvSerNr != rows[place - 1].InvSerNr &&
                      !HasRowFor(payment, rows[place].InvSerNr, PaymentRow::payment);
  if (!isNext) return place;
  const std::int32_t next = rows[place].InvSerNr;
  // The user has typed the next invoice into the row of a cash discount. Restores the discount, and adds a row for the
  // invoice.
  rows[place] = DiscountRowFor(rows[place - 1], rows[place].Sum);
  if (MatrixRowCount(window) >= MatrixMaxRows(window)) return ShowLangMessage(msg::TooManyRows), -1;
  InsertMatrixRow(window, place + 1, PaymentRow::payment);
  RowAt(payment, place + 1).InvSerNr = next;
  typed.row = place + 1;
  FollowAgain(window, typed);
  return place + 1;
}

// If the invoice that was typed is paid in time for a cash discount, the discount gets a row of its own below it.
void InvoiceStored(Window window, SuppPayVc &payment, FieldRef typed) {
  const int place = RowOfNextPayment(window, payment, typed);
  if (place < 0) return;
  DropOldDiscount(window, payment, place);
  Row &row = RowAt(payment, place);
  if (IsOnAccount(row)) return;
  const auto invoice = Find<PurchInvVc>(row.InvSerNr);
  if (!invoice) return desktop->machine.beep();
  if (!IsSameCurrency(invoice->CurncyCode, payment.CurncyCode)) ShowLangMessage(msg::WrongCurrency);
  const bool paysAll = LeftToPay(payment, *invoice).isZero(); // false if the user pays only a part
  const m4val discount = paysAll ? CashDiscount(payment, *invoice, row.Sum) : 0;
  if (discount.isZero() || MatrixRowCount(window) >= MatrixMaxRows(window)) return;
  row.Sum -= discount;
  InsertMatrixRow(window, place + 1, PaymentRow::discount);
  RowAt(payment, place + 1) = DiscountRowFor(RowAt(payment, place), discount);
}

void SupplierStored(const Row &row) {
  if (const auto invoice = Find<PurchInvVc>(row.InvSerNr); invoice && invoice->VECode != row.VECode)
    ShowErrorMessage(msg::InvoiceOfOtherSupplier, invoice->VECode);
}

// Warns of cash discounts that are too late on the new date. Their rows stay, as the supplier may have agreed to them.
void WarnOfLapsedDiscounts(const SuppPayVc &payment) {
  NameList lapsed;
  for (const std::int32_t invoice : LapsedDiscounts(payment, payment.TransDate)) lapsed.add(invoice);
  if (!lapsed.empty()) ShowErrorMessage(msg::DiscountsLapsed, lapsed.text());
}

void RememberOpen(Window window, const SuppPayVc &payment, FieldRef typed) {
  auto &seen = NotesOf<SeenOpen>(window);
  const std::int32_t number = RowsOf(payment)[typed.row].InvSerNr;
  if (typed != &Row::InvSerNr && (typed != &Row::Sum || seen.contains(number))) return;
  const auto invoice = Find<PurchInvVc>(number);
  if (invoice) seen.insert_or_assign(number, LeftToPay(payment, *invoice) + SumPaidOn(payment, number));
}

// Another user may have paid some of the invoices since this payment was typed. If it would now pay too much, asks the
// user whether to store it.
bool MayStore(Window window, SuppPayVc &payment) {
  auto invoices = InvoicesPaidBy(payment);
  // Invoices whose amount in this payment is unchanged are not checked.
  std::erase_if(invoices, [&](const PaidInvoice &invoice) {
    return payment.HistoryDone && invoice.paid == SumPaidOn(Loaded<SuppPayVc>(window), invoice.number);
  });
  return MayPayAsSeen(invoices, NotesOf<SeenOpen>(window));
}

void SupplierPaymentStored(Window window, const SuppPayVc &payment, FieldRef field, bool changed) {
  if (!IsChanging(window) || field.row >= MatrixRowCount(window)) return;
  if (field == &SuppPayVc::TransDate) DateStored(window, payment, field, changed);
  if (!changed) return;
  if (field.isCell()) RememberOpen(window, payment, field);
  if (field == &SuppPayVc::TransDate) WarnOfLapsedDiscounts(payment);
  if (field == &Row::VECode) SupplierStored(RowsOf(payment)[field.row]);
  if (field != &Row::InvSerNr) return;
  InvoiceStored(window, Shown<SuppPayVc>(window), field);
  ShowSums(window, Shown<SuppPayVc>(window));
}

// Adds a row for a cash discount. It gets the amount that is still open on the invoice of the row above.
void AddDiscountRow(Window window, SuppPayVc &payment) {
  const int focus = WindowFocusField(window), current = WindowCurrentRow(window);
  if (StoredFlag(window, &SuppPayVc::ApprovedFlag) || !LockRecordForEdit(window)) return desktop->machine.beep();
  TrimMatrixRows(window);
  int place = MatrixRowCount(window);
  if (current >= 0 && current < place) place = IsOnAccount(RowAt(payment, current)) ? current : current + 1;
  const auto invoice = place > 0 ? Find<PurchInvVc>(RowAt(payment, place - 1).InvSerNr) : Record<PurchInvVc>();
  if (invoice && MatrixRowCount(window) < MatrixMaxRows(window)) {
    const Row discount = DiscountRowFor(RowAt(payment, place - 1), LeftToPay(payment, *invoice));
    InsertMatrixRow(window, place, PaymentRow::discount);
    RowAt(payment, place) = discount;
    ShowSums(window, payment);
  } else {
    desktop->machine.beep();
  }
  FocusField(window, focus);
}

// If the payment of an invoice is struck out, its cash discount is struck out, too.
void SupplierRowsChanged(Window window, SuppPayVc &payment, int row) {
  const auto rows = RowsOf(payment);
  if (row + 1 < std::ssize(rows) && rows[row].Excluded && rows[row + 1].RowKind == PaymentRow::discount &&
      rows[row + 1].InvSerNr == rows[row].InvSerNr)
    rows[row + 1].Excluded = 1;
  ShowSums(window, payment);
}

// ---- payments to persons --------------------------------------------------------------------------------------------

void PersonPaymentStored(Window window, const PersPayVc &payment, FieldRef field, bool changed) {
  if (IsChanging(window) && field == &PersPayVc::TransDate) DateStored(window, payment, field, changed);
}

// A payment to a person stores only the first letter of its payment mode. Refuses the mode if this letter stands for
// another one.
bool TakeWholeMode(Window window, WithoutRecord &) {
  if (WindowClassOf(WindowOwner(window)) != PersPaymentClass) return true;
  const Str<2> chosen = ChosenCode(window).value_or("");
  const Str<1> letter(chosen);
  if (letter == chosen) return true;
  const PayModesBlock *found = PaymentModeOf(PersPayVc{.PayMode = letter});
  if (found && found->PMCode == chosen)
    ClosePickWindow(window, letter);
  else
    ShowErrorMessage(msg::LetterOfAnotherMode, chosen);
  return false;
}

} // namespace

std::span<const WindowRules> PaymentWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<WithoutRecord>{.windowClass = PayModePickClass, .beforeDefaultAction = TakeWholeMode},
      WindowRulesFor<SuppPayVc>{
          .windowClass = SuppPaymentClass,
          .mayUseControl = MayUseControl,
          .mayDeleteRow = MayDeleteRow,
          .mayCloseRow = MayStrikeOutRow,
          .mayStore = MayStore,
          .fieldStored = SupplierPaymentStored,
          .rowsChanged = SupplierRowsChanged,
          .menuItem =
              [](Window window, SuppPayVc &payment, int item) {
                if (item == 3) AddDiscountRow(window, payment);
              },
      },
      WindowRulesFor<PersPayVc>{
          .windowClass = PersPaymentClass,
          .mayUseControl = MayUseControl,
          .mayDeleteRow = MayDeleteRow,
          .mayCloseRow = MayStrikeOutRow,
          .fieldStored = PersonPaymentStored,
          .rowsChanged = ShowSums,
      },
  };
  return rules;
}
