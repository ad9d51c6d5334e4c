// The windows of purchase invoices and expenses: warnings, and rows that are filled in for the user. Rules that also
// apply to text files are in purchaseinvoicetyping.cpp and expenses.cpp.
#include "blocks/PurchAccBlock.h"
#include "blocks/PurchaseBlock.h"
#include "classes/ledger.h"
#include "classes/payroll.h"
#include "classes/purchase.h"
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/overpayments.h"
#include "ledger/money/paymentreferences.h"
#include "ledger/money/rowsums.h"
#include "ledger/typing/rowentry.h"
#include "messages/Editing.h"
#include "messages/Purchases.h"
#include "modules/purchase/door.h"
#include "modules/purchase/expenses.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/typing.h"
#include "registers/AssetVc.h"
#include "registers/UserVc.h"
#include "texts/PurchaseInvoices.h"
#include "values/Country.h"
#include "values/PurchaseVATKind.h"
#include "windows/frame/commands.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"

#include <utility>

namespace {

// ---- where purchase invoices and expenses differ --------------------------------------------------------------------

void TakeAccount(const ExpenseVc &, ExpenseVc::Row &row) { TakeAccount(row); }

Str<2> UsualVatCode(const PurchInvVc &invoice, const Str<2> &ofAccount) { return VatCodeFor(invoice, ofAccount); }
Str<2> UsualVatCode(const ExpenseVc &, const Str<2> &ofAccount) {
  return ofAccount.empty() ? Settings<PurchAccBlock>().VATCode0 : ofAccount;
}

m4val DifferenceOf(const PurchInvVc &invoice) { return PurchaseInvoiceDifference(invoice); }
m4val DifferenceOf(const ExpenseVc &expense) { return expense.TotalVal; }

// Sets the amount of the row so that all rows together come to the invoice total.
void Balance(PurchInvVc &invoice, PurchInvVc::Row &row) {
  row.Sum = 0;
  RecalcPurchaseInvoiceVat(invoice);
  const m4val lacking = 0 - PurchaseInvoiceDifference(invoice);
  const bool addsVat = invoice.VATKind == PurchaseVATKind::domestic && invoice.VATVal.isBlank() && !row.VATCode.empty();
  // The total of the other rows with this VAT code. VAT is rounded only once, on the sum of all rows with the code.
  m4val others;
  for (const PurchInvVc::Row &other : RowsOf(invoice))
    if (addsVat && Counts(other) && other.VATCode == row.VATCode) others += other.Sum;
  const m4val ofCode = lacking + others + (addsVat ? CalcVatAmount(row.VATCode, others, false) : 0);
  const m4val rate = addsVat ? GetVatRate(row.VATCode, false) : 0;
  row.Sum = ofCode - M4ValRound(ofCode * rate / (rate + 100), 2) - others;
}
void Balance(ExpenseVc &, ExpenseVc::Row &) {} // the total of an expense is always the sum of its rows

// ---- rows of costs --------------------------------------------------------------------------------------------------

template <class T> bool IsDraft(Window window) { return IsChanging(window) && !StoredFlag(window, &T::OKFlag); }

template <class T> bool IsCostRow(const T &document, int row) {
  return row >= 0 && row < std::ssize(RowsOf(document)) && Counts(RowsOf(document)[row]);
}

// An account can name another one in `NextAcc`, which is then added in the row below.
template <class T> void AddFollowingAccount(Window window, T &document, int row) {
  const Str<10> account = Find<AccountVc>(RowsOf(document)[row - 1].Account)->NextAcc;
  if (account.empty() || MatrixRowCount(window) >= MatrixMaxRows(window)) return;
  if (row < MatrixRowCount(window) && RowsOf(document)[row].Account == account) return;
  InsertMatrixRow(window, row, PurchaseRow::cost);
  RowsOf(document)[row].Account = account;
  TakeAccount(document, RowsOf(document)[row]);
}

// An autotransaction is a template of rows. The user calls it by typing its code as the account.
template <class T> bool TakeAutoTransaction(Window window, T &document, int place) {
  using Row = typename T::Row;
  const auto read = [](const Row &row) {
    AutoRow known = {row.Account, row.Objects, Str<60>(row.Comment), row.VATCode};
    if (!row.Sum.isBlank()) (row.Sum.isNegative() ? known.credit : known.debit) = M4ValAbs(row.Sum);
    return known;
  };
  const auto make = [&](const AutoRow &from) {
    Row row = {.RowKind = PurchaseRow::cost, .Account = from.account, .Objects = from.objects};
    row.Comment = from.text.view();
    row.Sum = from.debit.isBlank() && from.credit.isBlank() ? m4val::blank() : from.net();
    row.Qty = m4val::blank();
    const bool hasOwnCode = !from.vatCode.empty() && !from.vatOfAccount;
    row.VATCode = hasOwnCode ? from.vatCode : UsualVatCode(document, from.vatCode);
    if constexpr (requires { row.VATVal; }) {
      row.VATVal = m4val::blank();
      WorkOutVat(row);
    }
    return row;
  };
  const auto balance = [&](Row &row) { Balance(document, row); };
  return ExpandTypedCode(window, document, place, DifferenceOf(document),
                         RowForm<Row>{read, make, OffsetOf(&Row::Sum), balance});
}

// If the user types the same account again, an empty text of the row is filled in again.
template <class T> void CellStored(Window window, const T &document, FieldRef cell, bool changed) {
  if (!IsCostRow(document, cell.row) || cell != &T::Row::Account) return;
  const auto &text = RowsOf(document)[cell.row].Comment;
  if (!changed && (text.empty() || text == GetAccountName("").view())) FollowAgain(window, cell);
  T &shown = Shown<T>(window);
  if (changed && !TakeAutoTransaction(window, shown, cell.row)) AddFollowingAccount(window, shown, cell.row + 1);
}

// A purchase invoice shows `Sum` in two columns: debits in the first, credits (below 0) in the second.
template <class T> bool FocusAmount(Window window, const T &document, int row) {
  const int cell = CellNumber(window, row, &T::Row::Sum);
  const bool inSecond = std::is_same_v<T, PurchInvVc> && RowsOf(document)[row].Sum.isNegative();
  return cell > 0 && FocusField(window, cell + inSecond);
}

// The purchase settings (PurchaseBlock) decide which fields Enter skips between the account and the amount.
template <class T> bool RowEnter(Window window, T &document, FieldRef from) {
  using Row = typename T::Row;
  if (const int next = std::exchange(nextFocus, 0); next && FocusField(window, next)) return false;
  if (!IsCostRow(document, from.row) || (from != &Row::Account && from != &Row::Objects)) return true;
  const auto &settings = Settings<PurchaseBlock>();
  if (from == &Row::Account && !settings.ObjectsFocus) return true;
  if (settings.AmountFocus) return !FocusAmount(window, document, from.row);
  return !FocusField(window, CellNumber(window, from.row, &Row::Comment));
}

template <class T> bool MayInsertRow(Window window, T &, int) {
  return WindowRecordState(window) == RecordState::newRecord;
}

// ---- purchase invoices ----------------------------------------------------------------------------------------------

// Puts the supplier's usual account into the first cost row, unless the user has typed another account there. In a
// credit note, the row that names the credited invoice is skipped.
void TakePurchaseAccount(Window window, PurchInvVc &invoice, const Str<10> &account) {
  int row = 0;
  while (row < MatrixRowCount(window) && !IsCostRow(invoice, row)) row++;
  if (account.empty() || row >= MatrixMaxRows(window)) return;
  GrowMatrixRows(window, row + 1);
  PurchInvVc::Row &first = RowsOf(invoice)[row];
  if (first.Account.empty()) {
    first.Account = account;
    TakeAccount(invoice, first);
  }
  if (first.Account == account) AddFollowingAccount(window, invoice, row + 1);
}

void SupplierStored(Window window, const PurchInvVc &invoice) {
  const auto supplier = Find<SupplierVc>(invoice.VECode);
  if (!supplier) return desktop->machine.beep();
  TakePurchaseAccount(window, Shown<PurchInvVc>(window), supplier->PurchAcc);
  if (!supplier->WarnText.empty()) ShowErrorMessage(0, supplier->WarnText);
}

// Returns the number (SerNr) of another invoice that has the same supplier and the same InvoiceNr, or 0.
std::int32_t TwinOf(Window window, const PurchInvVc &invoice) {
  if (invoice.InvoiceNr.empty()) return 0;
  for (const auto &other : Walk(PurchInvVc::By::InvoiceNr, invoice.InvoiceNr, invoice.VECode))
    if (other.id != StoredRecordId(window)) return other->SerNr;
  return 0;
}
struct ToldTwin {
  std::int32_t number = 0;
};

// The two functions below only warn the user: he may leave the value as he has typed it.
void WarnOfTwin(Window window, const PurchInvVc &invoice) {
  const std::int32_t twin = NotesOf<ToldTwin>(window).number = TwinOf(window, invoice);
  if (twin) ShowErrorMessage(texts::PurchaseInvoices::NumberOfInvoice, IntToText(twin));
}
void WarnOfCheckDigit(const PurchInvVc &invoice, bool changed) {
  if ((GetCountryCode() == Country::finland && changed && !IsValidCheckDigit731(invoice.PayRef)) ||
      (GetCountryCode() == Country::norway && !IsValidCheckDigitMod10Mod11(invoice.PayRef)))
    ShowLangMessage(msg::WrongCheckDigit);
}

void InvoiceFieldStored(Window window, const PurchInvVc &invoice, FieldRef field, bool changed) {
  using T = PurchInvVc;
  const bool isDate = field == &T::InvDate || field == &T::TransDate;
  if (!changed && isDate && (invoice.TransDate.empty() || invoice.DueDate.empty())) FollowAgain(window, field);
  if (changed && isDate) WarnOfSecondLock(invoice);
  if (changed && field == &T::VECode) SupplierStored(window, invoice);
}

void InvoiceStored(Window window, const PurchInvVc &invoice, FieldRef field, bool changed) {
  nextFocus = 0;
  if (field == &PurchInvVc::InvoiceNr && changed) WarnOfTwin(window, invoice);
  if (field == &PurchInvVc::PayRef && (changed || IsDraft<PurchInvVc>(window))) WarnOfCheckDigit(invoice, changed);
  if (!IsDraft<PurchInvVc>(window)) return;
  field.isCell() ? CellStored(window, invoice, field, changed) : InvoiceFieldStored(window, invoice, field, changed);
  SumUpShown(window);
}

// Asks the user before a second invoice with the same InvoiceNr is stored. He was already warned if it existed when he
// typed InvoiceNr, but another user may have entered the same invoice since.
bool MayStoreInvoice(Window window, PurchInvVc &invoice) {
  const PurchInvVc &stored = Loaded<PurchInvVc>(window);
  if (!MayBeBelowZero(invoice, stored, &PurchInvVc::InvTotal)) return false;
  if (StoredRecordId(window) && invoice.InvoiceNr == stored.InvoiceNr && invoice.VECode == stored.VECode) return true;
  const std::int32_t twin = TwinOf(window, invoice);
  return !twin || twin == NotesOf<ToldTwin>(window).number ||
         StoreAllTheSame(texts::PurchaseInvoices::NumberOfInvoice, IntToText(twin));
}

void BalanceRow(Window window, PurchInvVc &invoice, int place) {
  Balance(invoice, RowsOf(invoice)[place]);
  SumUpShown(window);
  FocusAmount(window, invoice, place);
}

bool InvoiceRowEnter(Window window, PurchInvVc &invoice, FieldRef from) {
  const bool isLeftEmpty = !nextFocus && from == &PurchInvVc::Row::Sum && IsCostRow(invoice, from.row) &&
                           RowsOf(invoice)[from.row].Sum.isBlank() && IsDraft<PurchInvVc>(window);
  if (!isLeftEmpty) return RowEnter(window, invoice, from);
  BalanceRow(window, invoice, from.row);
  return false;
}

void BalanceCurrentRow(Window window, PurchInvVc &invoice) {
  const int row = WindowCurrentRow(window);
  if (StoredFlag(window, &PurchInvVc::OKFlag) || !LockRecordForEdit(window)) return desktop->machine.beep();
  if (IsCostRow(invoice, row) && IsDraft<PurchInvVc>(window)) BalanceRow(window, invoice, row);
}

// Opens a window with a new asset for each row, in which the user adds the code and the class.
void CreateAssets(Window window) {
  const Record<PurchInvVc> invoice(Shown<PurchInvVc>(window));
  for (const PurchInvVc::Row &row : invoice.rows()) {
    if (!Counts(row) || row.Account.empty()) continue;
    const Window opened = OpenWindowOfClass(ATDClass, {.another = true});
    if (!opened || !NewRecordInWindow(opened)) return;
    AssetVc &asset = Shown<AssetVc>(opened);
    asset.Name = row.Comment;
    asset.VECode = invoice->VECode;
    asset.VEName = invoice->VEName;
    asset.EMCode = invoice->Attest;
    asset.AcqDate = invoice->TransDate;
    asset.Objects = row.Objects.view();
    asset.AcqVal = asset.ListVal = MultiplyByRate(row.Sum, invoice->ExchRate);
    asset.Qty = row.Qty;
    InvalidateWindowRecord(opened);
  }
}

void InvoiceMenuItem(Window window, PurchInvVc &invoice, int item) {
  if (item == 1) BalanceCurrentRow(window, invoice);
  if (item == 2) CreateAssets(window);
}

// The kind of VAT comes from the supplier. Only in Iceland an invoice may have another one.
bool MayChange(Window window, PurchInvVc &, FieldRef field) {
  if (field == &PurchInvVc::VATKind) return GetCountryCode() == Country::iceland;
  return (field != &PurchInvVc::PrelFlag && field != &PurchInvVc::SerNr) || !StoredFlag(window, &PurchInvVc::PrelFlag);
}

bool MayDeleteInvoiceRow(Window window, PurchInvVc &, int row) {
  if (WindowRecordState(window) != RecordState::edit) return true;
  return IsDraft<PurchInvVc>(window) && MatrixRowKind(window, row) != PurchaseRow::credited;
}

bool MayStrikeOutInvoiceRow(Window window, PurchInvVc &, int row) {
  if (MatrixRowKind(window, row) == PurchaseRow::credited) ShowLangMessage(msg::RowCannotBeStruckOut);
  return false;
}

// ---- expenses -------------------------------------------------------------------------------------------------------

void ExpenseStored(Window window, const ExpenseVc &expense, FieldRef field, bool changed) {
  nextFocus = 0;
  if (!IsDraft<ExpenseVc>(window)) return;
  if (field.isCell()) CellStored(window, expense, field, changed);
  if (field == &ExpenseVc::TransDate && expense.TransDate.empty()) FollowAgain(window, field);
  if (field == &ExpenseVc::TransDate && changed) WarnOfSecondLock(expense);
  if (field == &ExpenseVc::PersonCode && changed && !Exists<UserVc>(expense.PersonCode)) desktop->machine.beep();
  SumUpShown(window);
}

} // namespace

std::span<const WindowRules> CostWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<PurchInvVc>{
          .windowClass = PurchInvoiceClass,
          .mayUseControl = MayChange,
          .mayEditField = [](Window window, PurchInvVc &invoice, FieldRef field,
                             bool) { return MayChange(window, invoice, field); },
          .mayInsertRow = MayInsertRow,
          .mayDeleteRow = MayDeleteInvoiceRow,
          .mayCloseRow = MayStrikeOutInvoiceRow,
          .mayStore = MayStoreInvoice,
          .rowEnter = InvoiceRowEnter,
          .fieldStored = InvoiceStored,
          .menuItem = InvoiceMenuItem,
      },
      WindowRulesFor<ExpenseVc>{
          .windowClass = ExpenseClass,
          .mayInsertRow = MayInsertRow,
          .mayDeleteRow = [](Window window, ExpenseVc &, int) { return IsDraft<ExpenseVc>(window); },
          .rowEnter = RowEnter,
          .fieldStored = ExpenseStored,
      },
  };
  return rules;
}
