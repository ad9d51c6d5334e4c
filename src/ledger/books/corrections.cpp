#include "ledger/books/corrections.h"

#include "core/needs.h"
#include "database/records/rules.h"
#include "definitions/samevalue.h"
#include "ledger/books/entries.h"
#include "ledger/records/periods.h"
#include "messages/Editing.h"
#include "values/Country.h"

#include <algorithm>

namespace {

using Row = TransactionVc::Row;

bool KeepsTexts() { return GetCountryCode() == Country::denmark; }

// Whether the user can no longer change this cell of a stored transaction. A debit in foreign currency (CurDebit) can
// only be changed if the row has a debit in home currency.
bool IsFixedCell(const Row &row, FieldRef cell) {
  if (row.RowKind != TransactionRow::account || cell == &Row::RowKind) return true;
  if (cell == &Row::Account || cell == &Row::Debit || cell == &Row::Credit) return true;
  if (cell == &Row::CurDebit) return row.Debit.isBlank();
  if (cell == &Row::CurCredit) return row.Credit.isBlank();
  if (cell == &Row::RowText) return KeepsTexts() || IsSmallEdition();
  if (cell == &Row::Objects) return KeepsTexts() && IsSmallEdition();
  return cell == &Row::VATCode && !IsSmallEdition();
}

int Refuse(int message, int row, int column) {
  return SetCellError(message, {}, OffsetOf(TransactionVc::rowsField), row, column);
}

// Refuses changes of a stored row. A correction can only strike it out, and this cannot be undone.
int CheckRow(const Row &row, const Row &stored, int place, bool isCorrected) {
  for (const FieldDesc &field : DescribeRecord(TransactionVc::number).rows->fields) {
    const FieldRef cell{.offset = field.offset, .row = place};
    const bool isStrike = cell == &Row::Excluded && stored.RowKind == TransactionRow::account && !stored.Excluded;
    if (field.kind != stored.RowKind || (isStrike && isCorrected)) continue;
    const auto in = [&](const Row &version) { return reinterpret_cast<const std::byte *>(&version) + field.offset; };
    if (IsSameValue(field, in(row), in(stored))) continue;
    if (isStrike) return Refuse(msg::AddDateRow, place, OffsetOf(&Row::Account));
    if (cell == &Row::Excluded || IsFixedCell(stored, cell)) return Refuse(msg::FixedOnceStored, place, field.offset);
  }
  return 0;
}

// A correction may remove empty rows that an import has left, since the checks refuse a transaction with empty rows.
bool IsEmptyRow(const Row &row) {
  return row.RowKind == TransactionRow::account && row.Account.empty() && !HasLedgerAmount(row);
}

} // namespace

bool IsFixedOnceStored(const TransactionVc &transaction, FieldRef field) {
  if (field.isCell()) return IsFixedCell(RowsOf(transaction)[field.row], field);
  return field == &TransactionVc::TransDate || (field == &TransactionVc::TransText && KeepsTexts());
}

int CheckCorrection(const TransactionVc &transaction, const TransactionVc &stored) {
  if (IsDateOpenForChange(stored.TransDate)) return 0;
  const auto rows = RowsOf(transaction);
  std::vector<Row> before(RowsOf(stored).begin(), RowsOf(stored).end());
  if (std::ranges::none_of(rows, IsEmptyRow)) std::erase_if(before, IsEmptyRow);
  if (rows.size() < before.size())
    return Refuse(msg::FixedOnceStored, static_cast<int>(rows.size()) - 1, OffsetOf(&Row::Account));
  const bool hasMore = rows.size() > before.size();
  const bool isCorrected = hasMore && rows[before.size()].RowKind == TransactionRow::change;
  for (std::size_t place = 0; place < before.size(); place++)
    if (const int error = CheckRow(rows[place], before[place], static_cast<int>(place), isCorrected)) return error;
  if (hasMore && !isCorrected) return Refuse(msg::AddDateRow, static_cast<int>(before.size()), OffsetOf(&Row::Account));
  if (transaction.TransText != stored.TransText && KeepsTexts())
    return SetFieldError(msg::FixedOnceStored, &TransactionVc::TransText);
  if (transaction.TransDate != stored.TransDate && !isCorrected)
    return SetFieldError(msg::AddDateRow, &TransactionVc::TransDate);
  return 0;
}
