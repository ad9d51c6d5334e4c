#include "ledger/books/entries.h"

AccountEntry EntryOf(const TransactionVc::Row &row) {
  return {row.Account,    row.Objects,  row.RowText,   row.Debit,    row.Credit,       row.VATCode,
          row.CurncyCode, row.CurDebit, row.CurCredit, row.ExchRate, row.Excluded != 0};
}

std::vector<AccountEntry> EntriesOf(const TransactionVc &transaction) {
  std::vector<AccountEntry> entries;
  entries.reserve(RowsOf(transaction).size());
  for (const TransactionVc::Row &row : RowsOf(transaction))
    if (Counts(row)) entries.push_back(EntryOf(row));
  return entries;
}

std::vector<AccountEntry> EntriesOf(const SimulationVc &simulation) {
  std::vector<AccountEntry> entries;
  for (const SimulationVc::Row &row : RowsOf(simulation))
    entries.push_back({row.Account, row.Objects, row.RowText, row.Debit, row.Credit, row.VATCode});
  return entries;
}

std::vector<AccountEntry> EntriesOf(const AccAmountVc &amounts) {
  std::vector<AccountEntry> entries;
  for (const AccAmountVc::Row &row : RowsOf(amounts))
    entries.push_back({row.Account, amounts.Objects, row.RowText, row.Debit, row.Credit});
  return entries;
}

// Rows of pay slips have one amount with a sign, not a debit and a credit.
std::vector<AccountEntry> EntriesOf(const PaySlipVc &slip) {
  std::vector<AccountEntry> entries;
  const m4val none = m4val::blank();
  for (const PaySlipVc::Row &row : RowsOf(slip)) {
    const bool isCredit = row.Sum.isNegative();
    entries.push_back({row.Account, row.Objects, row.Comment, isCredit ? none : row.Sum, isCredit ? -row.Sum : none});
  }
  return entries;
}

LedgerSource SourceOf(const TransactionVc &transaction) {
  return {TransactionVc::number,
          transaction.SourceType,
          transaction.Number,
          transaction.TransDate,
          transaction.TransText,
          transaction.Reference,
          false,
          &transaction};
}
LedgerSource SourceOf(const SimulationVc &simulation) {
  return {SimulationVc::number, 0,   simulation.SerNr, simulation.TransDate, simulation.Comment,
          simulation.Reference, true};
}
LedgerSource SourceOf(const AccAmountVc &amounts) {
  return {AccAmountVc::number, 0, amounts.SerNr, amounts.TransDate, amounts.Comment, {}, amounts.SimFlag != 0};
}
LedgerSource SourceOf(const PaySlipVc &slip) {
  return {PaySlipVc::number, 0, slip.SerNr, slip.TransDate, slip.Comment, slip.Reference};
}
