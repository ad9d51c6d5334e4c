#include "ledger/books/entrytyping.h"

#include "database/records/imports.h"
#include "database/records/records.h"
#include "ledger/books/entries.h"
#include "ledger/books/objects.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/periods.h"
#include "ledger/typing/follow.h"
#include "registers/AccountVc.h"

namespace {

// ---- accounts -------------------------------------------------------------------------------------------------------

template <class Row> void Take(Row &row, const tLongDate &date) {
  row.RowText.clear();
  const auto account = Find<AccountVc>(row.Account);
  if (!account) return;
  row.RowText = account->Comment;
  if constexpr (requires { row.VATCode; }) row.VATCode = account->VATCode;
  if constexpr (requires { row.CurncyCode; }) {
    row.CurncyCode = account->CurncyCode;
    row.ExchRate = GetExchangeRate(row.CurncyCode, date);
  }
}

// ---- amounts --------------------------------------------------------------------------------------------------------

// Calculates the missing one of three values from the other two: the amount, the amount in currency, and the rate.
void WorkOut(m4val &amount, m4val &inCurrency, m4val &rate, bool typedInCurrency) {
  if (!rate.isBlank()) {
    if (typedInCurrency && amount.isBlank()) amount = MultiplyByRate(inCurrency, rate);
    if (!typedInCurrency && inCurrency.isBlank()) inCurrency = DivideByRate(amount, rate);
  } else if (!amount.isBlank()) {
    rate = M4ValRound(M4ValTimes100(amount) / inCurrency, 2);
  }
}

// A typed debit clears the credit of the row, and the reverse. But a 0 clears nothing, as many programs send a 0 for
// the unused side.
bool ClearsOther(const m4val &typed, const m4val &other) { return !typed.isZero() || other.isZero(); }

void AmountTyped(TransactionVc::Row &row, FieldRef cell) {
  using Row = TransactionVc::Row;
  const bool inCurrency = cell == &Row::CurDebit || cell == &Row::CurCredit;
  if (cell == &Row::Debit || cell == &Row::CurDebit) {
    if (!ClearsOther(inCurrency ? row.CurDebit : row.Debit, row.Credit)) return;
    row.Credit = row.CurCredit = m4val::blank();
    WorkOut(row.Debit, row.CurDebit, row.ExchRate, inCurrency);
  } else if (cell == &Row::Credit || cell == &Row::CurCredit) {
    if (!ClearsOther(inCurrency ? row.CurCredit : row.Credit, row.Debit)) return;
    row.Debit = row.CurDebit = m4val::blank();
    WorkOut(row.Credit, row.CurCredit, row.ExchRate, inCurrency);
  }
  // Clears the exchange rate if the row is only in home currency now.
  if (row.CurncyCode.empty() && row.CurDebit.isBlank() && row.CurCredit.isBlank()) row.ExchRate = m4val::blank();
}
template <class Row> void AmountTyped(Row &row, FieldRef cell) {
  if (cell == &Row::Debit && ClearsOther(row.Debit, row.Credit)) row.Credit = m4val::blank();
  if (cell == &Row::Credit && ClearsOther(row.Credit, row.Debit)) row.Debit = m4val::blank();
}

// ---- rules for all three registers ----------------------------------------------------------------------------------

template <class T> typename T::Row OnItsAccount(const T &record, typename T::Row row) {
  Take(row, record.TransDate);
  return row;
}

// When the user changes the account, fills in its text, VAT code and currency, unless he has typed others.
template <class T> void AccountTyped(T &record, FieldRef cell) {
  using Row = typename T::Row;
  Row &row = RowsOf(record)[cell.row];
  if (row.RowText.empty()) cell.opened->forgetTyped(&Row::RowText, cell.row); // an empty text is filled in again
  const Brought<Row> brought(cell, OnItsAccount<T>);
  const Row is = OnItsAccount(record, row);
  brought.follow(row, is, &Row::RowText);
  if constexpr (requires { row.VATCode; }) brought.follow(row, is, &Row::VATCode);
  if constexpr (requires { row.CurncyCode; }) {
    // The account's own currency replaces even a typed one.
    const Str<5> ofAccount = Find<AccountVc>(row.Account)->CurncyCode;
    if (ofAccount.empty() && !brought(&Row::CurncyCode)) return;
    row.CurncyCode = ofAccount;
    row.ExchRate = ofAccount.empty() ? m4val::blank() : is.ExchRate;
    cell.opened->forgetTyped(&Row::CurncyCode, cell.row);
    if (ofAccount.empty()) return;
    if (!row.Debit.isBlank()) WorkOut(row.Debit, row.CurDebit, row.ExchRate, false);
    if (!row.Credit.isBlank()) WorkOut(row.Credit, row.CurCredit, row.ExchRate, false);
  }
}

template <class T> void Typed(T &record, const T &, FieldRef field) {
  using Row = typename T::Row;
  if (!field.isCell()) return;
  Row &row = RowsOf(record)[field.row];
  if (field == &Row::Account) return AccountTyped(record, field);
  if constexpr (requires { row.Objects; })
    if (field == &Row::Objects) row.Objects = ExpandObjectList(row.Objects);
  if constexpr (requires { row.CurncyCode; })
    if (field == &Row::CurncyCode) row.ExchRate = GetExchangeRate(row.CurncyCode, record.TransDate);
  AmountTyped(row, field);
}

} // namespace

void TakeAccount(TransactionVc::Row &row, const tLongDate &date) { Take(row, date); }
void TakeAccount(SimulationVc::Row &row, const tLongDate &date) { Take(row, date); }
void TakeAccount(AccAmountVc::Row &row, const tLongDate &date) { Take(row, date); }

static void TransactionTyped(TransactionVc &transaction, const TransactionVc &before, FieldRef field) {
  if (transaction.TransDate.empty()) transaction.TransDate = transaction.RegDate;
  // A transaction that was made from a document is imported as it is: the program that sent the file has filled in all
  // its fields.
  const bool isPosted = textImportRuns && transaction.SourceType > LastFiscalYearHandle;
  if (isPosted || !field.isCell() || RowsOf(transaction)[field.row].RowKind != TransactionRow::account) return;
  Typed(transaction, before, field);
}

// An imported transaction without a date must not get today's date. The import skips the transaction instead.
static bool LacksDay(const TransactionVc &, FieldRef field) {
  return textImportRuns && field == &TransactionVc::TransDate;
}

RegisterRules TransactionTyping() {
  using Row = TransactionVc::Row;
  return Rules<TransactionVc>{
      .typed = TransactionTyped,
      .typedFields = {&TransactionVc::TransDate, &Row::Account, &Row::Objects, &Row::BankTransNr, &Row::BankLineNr,
                      &Row::CurncyCode, &Row::ExchRate, &Row::CurDebit, &Row::CurCredit, &Row::Debit, &Row::Credit},
      .meantBlank = LacksDay,
      .sumUp = SumRows,
  };
}
RegisterRules SimulationTyping() {
  return Rules<SimulationVc>{
      .typed = Typed<SimulationVc>,
      .typedFields = {&SimulationVc::Row::Account, &SimulationVc::Row::Objects, &SimulationVc::Row::Debit,
                      &SimulationVc::Row::Credit},
      .sumUp = SumRows,
  };
}
RegisterRules AccountAmountsTyping() {
  return Rules<AccAmountVc>{
      .typed = Typed<AccAmountVc>,
      .typedFields = {&AccAmountVc::Row::Account, &AccAmountVc::Row::Debit, &AccAmountVc::Row::Credit},
      .sumUp = SumRows,
  };
}
