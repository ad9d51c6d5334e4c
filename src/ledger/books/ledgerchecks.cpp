/*
 * Tests the rows and the balance of ledger records, and stops at the first error with the cell or
 * field marked. The CheckRows overloads all lead to CheckAllRows, which calls CheckRow row by row.
 * Overload resolution sends transactions to a CheckRow of their own, which looks at the kind of
 * row and adds tests of VAT code and currency; the other records go straight to the shared
 * template. CheckBalance is a separate call that goes through CheckDifference, so neither group of
 * checks includes the other.
 */
#include "ledger/books/ledgerchecks.h"

#include "blocks/ControlAccBlock.h"
#include "blocks/PurchAccBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/books/objects.h"
#include "ledger/money/lookups.h"
#include "ledger/money/vat.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/AccountVc.h"
#include "registers/PersonVc.h"
#include "values/SubLedger.h"

#include <algorithm>

namespace {

// Pay slips have one amount column, the others two.
template <class Row> auto AmountColumn() {
  // Decided at compile time by whether the row type has a member Sum, so one template can mark the
  // amount cell in both layouts.
  if constexpr (requires { &Row::Sum; })
    return &Row::Sum;
  else
    return &Row::Debit;
}

// A pay slip has the cost centres of its employee. So messages about wrong ones name the employee.
Bringer BringerOf(const PaySlipVc &slip) { return BroughtBy<PersonVc>(slip.PerCode); }
// For other records the Bringer is empty, so no source of the cost centres is named.
template <class T> Bringer BringerOf(const T &) { return {}; }

template <class T> int CheckObjects(const T &record, int row) {
  using Row = typename T::Row;
  const Row &checked = RowsOf(record)[row];
  const bool mayHave = CheckObjectList(checked.Account, checked.Objects, BringerOf(record));
  return mayHave ? 0 : SetCellError<T>(0, row, &Row::Objects);
}
// These records keep one object list in the header, not one in each row. It is tested against the
// account of every row, and an error marks the header field.
int CheckObjects(const AccAmountVc &amounts, int row) {
  const auto &account = RowsOf(amounts)[row].Account;
  return CheckObjectList(account, amounts.Objects) ? 0 : SetFieldError(0, &AccAmountVc::Objects);
}

// Whether the row was on this account before the change. If so, it is accepted, even if the account takes no new rows.
template <class T> bool WasOnAccount(const T *stored, int row, std::string_view account) {
  // Compares by position: only the stored row with the same index counts. A new record has no
  // stored version, so the result is false.
  return stored && row < static_cast<int>(RowsOf(*stored).size()) && RowsOf(*stored)[row].Account == account;
}

// The order matters: the account must be known before its record is read, and the amount is asked
// for last. A closed account is refused even if the row was on it before; only control accounts
// have that exception.
template <class T> int CheckRow(const T &record, const T *stored, int row) {
  using Row = typename T::Row;
  const Row &checked = RowsOf(record)[row];
  const auto refuse = [&](int message, std::string_view text = {}) {
    return SetCellError<T>(message, row, &Row::Account, text);
  };
  // A row with neither account nor amount is accepted as an empty line.
  if (checked.Account.empty()) return HasLedgerAmount(checked) ? refuse(msg::EnterAccount) : 0;
  const auto account = Find<AccountVc>(checked.Account);
  if (!account) return refuse(msg::UnknownAccount, checked.Account);
  if (account->Closed) return refuse(msg::ClosedAccountOrObject, checked.Account);
  if (IsControlAccount(checked.Account) && !WasOnAccount(stored, row, checked.Account))
    return refuse(msg::ControlAccount);
  if (const int error = CheckObjects(record, row)) return error;
  return HasLedgerAmount(checked) ? 0 : SetCellError<T>(msg::EnterAmount, row, AmountColumn<Row>());
}

// The difference belongs to no single row, so the last row is marked and the message gives the
// difference with two decimals.
template <class T> int CheckDifference(const T &record) {
  const m4val difference = LedgerDifference(record);
  if (difference.isZero()) return 0;
  const int last = static_cast<int>(RowsOf(record).size()) - 1;
  return SetCellError<T>(msg::RowsDoNotBalance, last, AmountColumn<typename T::Row>(), M4ValToText(difference, 2));
}

// ---- only for transactions ------------------------------------------------------------------------------------------

using Transaction = TransactionVc;

int CheckVatAndCurrency(const Transaction::Row &checked, int row) {
  if (checked.Account.empty()) return 0;
  if (!checked.VATCode.empty() && !VatCodeExists(checked.VATCode))
    return SetCellError<Transaction>(msg::UnknownCode, row, &Transaction::Row::VATCode, checked.VATCode);
  // The result is used without a test because the shared CheckRow has already refused unknown
  // accounts. This function must therefore run after it.
  const auto account = Find<AccountVc>(checked.Account);
  if (!TakesCurrency(*account, checked.CurncyCode))
    return SetCellError<Transaction>(msg::WrongCurrency, row, &Transaction::Row::CurncyCode);
  // An amount in currency is demanded only if both the account and the row have a currency. One
  // filled side, debit or credit, is enough.
  if (account->CurncyCode.empty() || checked.CurncyCode.empty()) return 0;
  if (checked.CurDebit.isBlank() && checked.CurCredit.isBlank())
    return SetCellError<Transaction>(msg::EnterAmount, row, &Transaction::Row::CurDebit);
  return 0;
}

// Chosen over the template for transactions, because rows of this register can be of several
// kinds, each with its own fields.
int CheckRow(const Transaction &transaction, const Transaction *stored, int row) {
  const Transaction::Row &checked = RowsOf(transaction)[row];
  switch (checked.RowKind) {
  case TransactionRow::account:
    // Excluded rows are accepted whatever they contain, even with an unknown account.
    if (checked.Excluded) return 0;
    // The explicit template argument selects the shared check. Without it, this function would
    // call itself without end.
    if (const int error = CheckRow<Transaction>(transaction, stored, row)) return error;
    return CheckVatAndCurrency(checked, row);
  case TransactionRow::change:
    if (!RowAs<const Transaction::ChangeRow>(checked).DateCode.empty()) return 0;
    return SetCellError(msg::EnterWhoChanged, {}, OffsetOf(Transaction::rowsField), row,
                        OffsetOf(&Transaction::ChangeRow::DateCode));
  case TransactionRow::refersTo: {
    const auto &reference = RowAs<const Transaction::RefersToRow>(checked);
    // A reference without a source type means the same one as this transaction: with SourceType
    // 2024 and RefSourceType 0, the number is looked up in 2024.
    const std::int16_t source = reference.RefSourceType ? reference.RefSourceType : transaction.SourceType;
    if (Exists<Transaction>(source, reference.RefNumber)) return 0;
    return SetCellError<Transaction>(msg::ReferredTransactionMissing, row, &Transaction::Row::Account);
  }
  default: return 0;
  }
}

// A record without rows is refused, so the rows are not merely optional. Otherwise the first row
// with an error ends the loop, and the user sees one message at a time.
template <class T> int CheckAllRows(const T &record, const T *stored) {
  const int rows = static_cast<int>(RowsOf(record).size());
  if (rows == 0) return SetCellError<T>(msg::EnterRow, 0, &T::Row::Account);
  for (int row = 0; row < rows; row++)
    if (const int error = CheckRow(record, stored, row)) return error;
  return 0;
}

} // namespace

int CheckRows(const TransactionVc &transaction, const TransactionVc *stored) {
  return CheckAllRows(transaction, stored);
}
int CheckRows(const SimulationVc &simulation, const SimulationVc *stored) { return CheckAllRows(simulation, stored); }
int CheckRows(const AccAmountVc &amounts, const AccAmountVc *stored) { return CheckAllRows(amounts, stored); }
int CheckRows(const PaySlipVc &slip, const PaySlipVc *stored) { return CheckAllRows(slip, stored); }

int CheckBalance(const TransactionVc &transaction) { return CheckDifference(transaction); }
int CheckBalance(const SimulationVc &simulation) { return CheckDifference(simulation); }
int CheckBalance(const PaySlipVc &slip) { return CheckDifference(slip); }

// Being listed as a control account is not enough: the setting of its subledger must also close
// it. Kinds other than the sales ledger follow the purchase setting. If an account is listed
// several times, one closed entry is sufficient.
bool IsControlAccount(std::string_view account) {
  return std::ranges::any_of(SettingsRows<ControlAccBlock>(), [&](const ControlAccBlock &control) {
    if (control.AccNumber != account) return false;
    return control.Kind == SubLedger::salesLedger ? Settings<SalesAccBlock>().CtrlClosed != 0
                                                  : Settings<PurchAccBlock>().CtrlClosed != 0;
  });
}
