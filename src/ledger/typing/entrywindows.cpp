// The windows in which users type ledger records. The code of an autotransaction, typed in place of an account, adds
// its prepared rows. A row can get the amount that balances the others, and Enter goes to the field that is typed next.
// The business rules in entrytyping.cpp fill in the other fields.
#include "blocks/CompanyBlock.h"
#include "classes/ledger.h"
#include "classes/payroll.h"
#include "core/services.h"
#include "database/records/session.h"
#include "ledger/books/entries.h"
#include "ledger/books/entrytyping.h"
#include "ledger/books/references.h"
#include "ledger/door.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/newrows.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "ledger/typing/currencyamounts.h"
#include "ledger/typing/rowentry.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/AutoTransVc.h"
#include "windows/frame/commands.h"
#include "windows/records/corrections.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"
#include "windows/window/events.h"

#include <ranges>
#include <utility>

int nextFocus = 0;

namespace {

// ---- for all four windows -------------------------------------------------------------------------------------------

template <class T> constexpr bool isTransaction = std::is_same_v<T, TransactionVc>;
template <class T> constexpr bool isPaySlip = std::is_same_v<T, PaySlipVc>;
template <class T> constexpr bool hasAutoTransactions = isTransaction<T> || std::is_same_v<T, SimulationVc>;

bool IsAccountRow(const TransactionVc::Row &row) { return row.RowKind == TransactionRow::account; }
template <class Row> bool IsAccountRow(const Row &) { return true; }

// Warns the user while he is still typing. When he stores the record, a locked date is refused.
template <class T> void WarnOfLockedDate(const T &record) {
  if (IsDateLocked(record.TransDate, T::number))
    ShowLangMessage(msg::DateLocked);
  else if (IsDateBeforeSecondLock(record.TransDate, T::number))
    ShowLangMessage(msg::DateBeforeSecondLock);
}

void WarnOfWrongSide(std::string_view account, bool isDebit) {
  if (Settings<CompanyBlock>().SideCheck != 1) return;
  const auto found = Find<AccountVc>(account);
  if (found && !(isDebit ? found->DebitFlag : found->CreditFlag)) ShowLangMessage(msg::WrongSideOfAccount);
}

// ---- accounts -------------------------------------------------------------------------------------------------------

template <class T> void AddFollowingAccount(Window window, T &record, int row) {
  const Str<10> account = Find<AccountVc>(RowsOf(record)[row++].Account)->NextAcc;
  if (account.empty() || MatrixRowCount(window) >= MatrixMaxRows(window)) return;
  const auto rows = RowsOf(record);
  if (row < static_cast<int>(rows.size()) && rows[row].Account == account) return;
  InsertMatrixRow(window, row, 1);
  RowsOf(record)[row].Account = account;
  TakeAccount(RowsOf(record)[row], record.TransDate);
}

template <class Row> AutoRow ReadRow(const Row &row) {
  return {row.Account, row.Objects, Str<60>(row.RowText), row.VATCode, row.Debit, row.Credit};
}
template <class Row> Row MakeRow(const AutoRow &from, const tLongDate &date) {
  Row row;
  if constexpr (requires { row.RowKind; }) InitRegisterRow(row, TransactionRow::account);
  row.Account = from.account;
  if constexpr (requires { row.CurncyCode; }) {
    TakeAccount(row, date);
    if (!row.CurncyCode.empty()) {
      row.CurDebit = DivideByRate(from.debit, row.ExchRate);
      row.CurCredit = DivideByRate(from.credit, row.ExchRate);
    }
  }
  row.Objects = from.objects;
  row.RowText = from.text;
  row.VATCode = from.vatCode;
  row.Debit = from.debit;
  row.Credit = from.credit;
  return row;
}

template <class T> bool TakeAutoTransaction(Window window, T &record, int row) {
  using Row = typename T::Row;
  const RowForm<Row> form = {ReadRow<Row>, [&](const AutoRow &from) { return MakeRow<Row>(from, record.TransDate); },
                             OffsetOf(&Row::Debit)};
  return ExpandTypedCode(window, record, row, LedgerDifference(record), form);
}

template <class T> void AccountTyped(Window window, FieldRef field, bool changed) {
  T &record = Shown<T>(window);
  const Str<60> unknown = GetAccountName("");
  const auto &text = RowsOf(record)[field.row].RowText;
  // Does nothing if the account has not changed and the row already has its text.
  if (!changed && ((!text.empty() && text != unknown.view()) || !IsChanging(window))) return;
  if (!MayChangeRow(window, field.row, &T::Row::Account, false)) return;
  if constexpr (hasAutoTransactions<T>)
    if (TakeAutoTransaction(window, record, field.row)) return SumUpShown(window);
  if (!changed) FollowAgain(window, field);
  auto &row = RowsOf(record)[field.row];
  if (!row.Account.empty() && !Exists<AccountVc>(row.Account)) {
    if (row.RowText.empty()) row.RowText = unknown;
    desktop->machine.beep();
  }
  if (isTransaction<T> && changed) AddFollowingAccount(window, record, field.row);
  InvalidateWindowRecord(window);
}

// ---- amounts --------------------------------------------------------------------------------------------------------

template <class Row> bool IsAmount(FieldRef cell) {
  if constexpr (requires { &Row::CurDebit; })
    if (cell == &Row::CurDebit || cell == &Row::CurCredit) return true;
  return cell == &Row::Debit || cell == &Row::Credit;
}

template <class Row> m4val NetOf(const Row &row) {
  if constexpr (requires { row.Sum; })
    return row.Sum;
  else
    return row.Debit - row.Credit;
}

// ---- typed fields ---------------------------------------------------------------------------------------------------

// If the user changes the date of a new record, its proposed number is removed, as the numbers depend on the date.
template <class T> void DateTyped(Window window, const T &record, const T &before) {
  const bool isProposed = WindowRecordState(window) == RecordState::newRecord &&
                          SourceOf(before).number == NextSerialNumber(T::number, before.TransDate);
  if (isProposed) TakeNumberAway(Shown<T>(window));
  InvalidateWindowRecord(window);
  WarnOfLockedDate(record);
}

template <class T> void FieldStored(Window window, const T &record, const T &before, FieldRef field, bool changed) {
  using Row = typename T::Row;
  nextFocus = 0;
  if constexpr (isTransaction<T>)
    if (changed) FollowRates(window, before, field);
  if (field == &T::TransDate && changed) DateTyped(window, record, before);
  if (!field.isCell() || field.row >= static_cast<int>(RowsOf(record).size())) return;
  const Row &row = RowsOf(record)[field.row];
  if (!IsAccountRow(row)) return;
  if (field == &Row::Account) return AccountTyped<T>(window, field, changed);
  if (changed && IsAmount<Row>(field) && !NetOf(row).isZero()) WarnOfWrongSide(row.Account, !NetOf(row).isNegative());
}

void PaySlipFieldStored(Window window, const PaySlipVc &slip, const PaySlipVc &before, FieldRef field, bool changed) {
  nextFocus = 0;
  if (field == &PaySlipVc::TransDate && changed) DateTyped(window, slip, before);
  if (!field.isCell() || field.row >= static_cast<int>(RowsOf(slip).size())) return;
  const PaySlipVc::Row &row = RowsOf(slip)[field.row];
  if (field == &PaySlipVc::Row::Account && (changed || row.Comment.empty())) {
    if (!changed) FollowAgain(window, field);
    if (!row.Account.empty() && !Exists<AccountVc>(row.Account)) desktop->machine.beep();
  }
  if (field == &PaySlipVc::Row::Sum && changed && !row.Sum.isZero())
    WarnOfWrongSide(row.Account, !row.Sum.isNegative());
}

// ---- balancing ------------------------------------------------------------------------------------------------------

void SetNet(TransactionVc::Row &row, const m4val &net) {
  row.Debit = row.Credit = row.CurDebit = row.CurCredit = m4val::blank();
  const bool isCredit = net.isNegative();
  (isCredit ? row.Credit : row.Debit) = M4ValAbs(net);
  if (!row.ExchRate.isBlank()) (isCredit ? row.CurCredit : row.CurDebit) = DivideByRate(M4ValAbs(net), row.ExchRate);
}
void SetNet(SimulationVc::Row &row, const m4val &net) {
  row.Debit = row.Credit = m4val::blank();
  (net.isNegative() ? row.Credit : row.Debit) = M4ValAbs(net);
}
void SetNet(PaySlipVc::Row &row, const m4val &net) { row.Sum = net; }

template <class T> bool IsCounted(const T &record, int row) {
  const auto rows = RowsOf(record);
  if (row < 0 || row >= static_cast<int>(rows.size())) return false;
  if constexpr (isTransaction<T>) return Counts(rows[row]);
  return true;
}

// Windows of pay slips show the one amount of a row in two columns: the second one is for credits.
template <class T> int AmountCell(Window window, int row, bool credit) {
  using Row = typename T::Row;
  if constexpr (isPaySlip<T>)
    return CellNumber(window, row, &Row::Sum) + credit;
  else
    return CellNumber(window, row, credit ? &Row::Credit : &Row::Debit);
}
template <class T> void FocusAmount(Window window, const T &record, int row) {
  FocusField(window, AmountCell<T>(window, row, NetOf(RowsOf(record)[row]).isNegative()));
}

template <class T> void BalanceRow(Window window, T &record, int row) {
  if (!IsCounted(record, row) || !IsChanging(window) || !MayChangeRow(window, row, &T::Row::Account, true)) return;
  const m4val others = LedgerDifference(record) - NetOf(RowsOf(record)[row]);
  SetNet(RowsOf(record)[row], -others);
  // The amount that balances the record is in home currency. Calculates the amount in foreign currency from it, as if
  // the user had typed it.
  if constexpr (isTransaction<T>)
    FollowRates(window, record, {.offset = OffsetOf(&TransactionVc::Row::Debit), .row = row});
  SumUpShown(window);
}

bool BeginEditing(Window window) {
  if (WindowRecordState(window) == RecordState::view) LockRecordForEdit(window);
  return IsChanging(window);
}

template <class T> void BalanceCurrentRow(Window window, T &record) {
  const int row = WindowCurrentRow(window);
  if (!IsCounted(record, row) || !BeginEditing(window)) return;
  BalanceRow(window, record, row);
  FocusAmount(window, record, row);
}

// ---- Enter ----------------------------------------------------------------------------------------------------------

// The user has pressed Enter on an empty account, which means that he has finished the record. If it was a new record,
// the window begins another one.
bool EndRecord(Window window) {
  constexpr int date = 2;
  if (WindowRecordState(window) != RecordState::newRecord)
    DefaultWindowAction(window);
  else if (NewRecordInWindow(window))
    FocusField(window, date);
  return false;
}

// The company chooses which fields Enter skips between the account and the amount.
template <class T> int TowardsAmount(Window window, const T &record, int row, bool fromAccount) {
  using Row = typename T::Row;
  const auto &company = Settings<CompanyBlock>();
  if (fromAccount && !company.ObjectsFocus) return CellNumber(window, row, &Row::Objects);
  if (!company.AmountFocus) return CellNumber(window, row, TextColumn<Row>());
  return AmountCell<T>(window, row, NetOf(RowsOf(record)[row]).isNegative());
}

// The number of the cell to which Enter goes; -1 for the next cell.
template <class T> int CellAfter(Window window, T &record, FieldRef from) {
  using Row = typename T::Row;
  const Row &row = RowsOf(record)[from.row];
  if (from == &Row::Account) return isPaySlip<T> ? -1 : TowardsAmount(window, record, from.row, true);
  if (from == &Row::Objects) return TowardsAmount(window, record, from.row, false);
  const bool inCredit = from.number == AmountCell<T>(window, from.row, true);
  if (!inCredit && from.number != AmountCell<T>(window, from.row, false)) return -1;
  if (!inCredit && (!HasLedgerAmount(row) || NetOf(row).isNegative())) return -1;
  if (!HasLedgerAmount(row)) BalanceRow(window, record, from.row);
  return CellNumber(window, from.row + 1, &Row::Account);
}

template <class T> bool RowEnter(Window window, T &record, FieldRef from) {
  if (const int next = std::exchange(nextFocus, 0); next && FocusField(window, next)) return false;
  if (!from.isCell()) return true;
  const auto rows = RowsOf(record);
  const bool isThere = from.row < static_cast<int>(rows.size());
  if (isThere && !IsAccountRow(rows[from.row])) return true;
  if (from == &T::Row::Account && !isPaySlip<T> && (!isThere || rows[from.row].Account.empty()))
    return EndRecord(window);
  if (!isThere) return true;
  const int next = CellAfter(window, record, from);
  return next < 0 || !FocusField(window, next);
}

// ---- only for transactions ------------------------------------------------------------------------------------------

// Exchanges debit and credit in the rows that were added since the transaction was stored.
void SwapSides(Window window, TransactionVc &transaction) {
  if (!BeginEditing(window)) return;
  for (TransactionVc::Row &row : RowsOf(transaction) | std::views::drop(SavedMatrixRowCount(window))) {
    if (!Counts(row)) continue;
    std::swap(row.Debit, row.Credit);
    std::swap(row.CurDebit, row.CurCredit);
  }
  SumUpShown(window);
}

void AddDateRow(Window window, TransactionVc &transaction) {
  const int row = BeginCorrection(window);
  if (row < 0) return;
  auto &change = RowAs<TransactionVc::ChangeRow>(RowsOf(transaction)[row]);
  change.FirstDate = Today();
  change.DateCode = CurrentSession().user;
  change.IndexDate = Loaded<TransactionVc>(window).TransDate;
  InvalidateWindowRecord(window);
  FocusField(window, CellNumberAt(window, row, OffsetOf(&TransactionVc::ChangeRow::DateCode)));
}

void AddReference(Window window) {
  if (!IsChanging(window)) return;
  TrimMatrixRows(window);
  const int row = MatrixRowCount(window);
  if (row >= MatrixMaxRows(window)) return ShowLangMessage(msg::TooManyRows);
  InsertMatrixRow(window, row, TransactionRow::refersTo);
  InvalidateWindowRecord(window);
  FocusField(window, CellNumberAt(window, row, OffsetOf(&TransactionVc::RefersToRow::RefNumber)));
}

void TransactionMenu(Window window, TransactionVc &transaction, int item) {
  switch (item) {
  case 1: return BalanceCurrentRow(window, transaction);
  case 2: return SwapSides(window, transaction);
  case 3: return AddDateRow(window, transaction);
  case 4: return AddReference(window);
  }
}

// The reference column names a line of a bank statement (such as 12.3) or another transaction (such as INV.1234).
str255 ReferenceText(Window, TransactionVc &transaction, FieldRef field) {
  const auto rows = RowsOf(transaction);
  return field.isCell() && field.row < static_cast<int>(rows.size()) ? RowReferenceText(rows[field.row]) : str255();
}
void ReferenceTyped(Window, TransactionVc &transaction, FieldRef field, std::string_view text) {
  if (!field.isCell()) return;
  TransactionVc::Row &row = RowsOf(transaction)[field.row];
  if (IsAccountRow(row)) {
    const BankLineName name = ParseNumberAndLine(text);
    row.BankTransNr = name.number;
    row.BankLineNr = name.line;
  } else if (row.RowKind == TransactionRow::refersTo) {
    const TransactionName name = ParseTransactionNumber(text);
    auto &reference = RowAs<TransactionVc::RefersToRow>(row);
    reference.RefSourceType = name.sourceType;
    reference.RefNumber = name.number;
  }
}

// Beeps when the user comes to an account that is also the code of an autotransaction. If he types such a code, the row
// is replaced by the rows of the autotransaction.
template <class T> void HintAtAutoTransaction(Window, T &record, FieldRef field) {
  const auto rows = RowsOf(record);
  if (!Settings<CompanyBlock>().AutoTransHint || !(field == &T::Row::Account)) return;
  if (field.row >= static_cast<int>(rows.size()) || !IsAccountRow(rows[field.row])) return;
  if (!rows[field.row].Account.empty() && Exists<AutoTransVc>(rows[field.row].Account)) desktop->machine.beep();
}

} // namespace

std::span<const WindowRules> EntryWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<TransactionVc>{
          .windowClass = TransactionClass,
          .rowEnter = RowEnter,
          .fieldFocused = HintAtAutoTransaction,
          .fieldStoredAfter = FieldStored,
          .menuItem = TransactionMenu,
          .computedText = ReferenceText,
          .storeComputed = ReferenceTyped,
      },
      WindowRulesFor<SimulationVc>{
          .windowClass = SimulationClass,
          .rowEnter = RowEnter,
          .fieldFocused = HintAtAutoTransaction,
          .fieldStoredAfter = FieldStored,
          .menuItem = [](Window window, SimulationVc &simulation, int) { BalanceCurrentRow(window, simulation); },
      },
      WindowRulesFor<PaySlipVc>{
          .windowClass = PaySlipClass,
          .rowEnter = RowEnter,
          .fieldStoredAfter = PaySlipFieldStored,
      },
      WindowRulesFor<AccAmountVc>{
          .windowClass = AccAmountClass,
          .fieldStoredAfter = FieldStored,
      },
  };
  return rules;
}
