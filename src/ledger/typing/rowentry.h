// For windows with account rows. If the user types the code of an autotransaction (a template of rows) as the account,
// its rows are inserted.
#pragma once

#include "database/records/openedrecord.h"
#include "definitions/record.h"
#include "ledger/books/autotransactions.h"
#include "ledger/money/lookups.h"
#include "messages/Common.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/typedfields.h"
#include "windows/window/events.h"

#include <functional>

// The number of the field to which Enter goes next; 0 for the usual one. Each time the user types a field, it is reset,
// and may then be set again.
extern int nextFocus;

// Business rules may only change a row in which the user could type himself.
template <class Row, class Field> bool MayChangeRow(Window window, int row, Field Row::*column, bool show) {
  return !IsMatrixRowClosed(window, row) && AskMayEditField(window, CellNumber(window, row, column), show);
}

template <class Row> constexpr auto TextColumn() {
  if constexpr (requires { &Row::RowText; })
    return &Row::RowText;
  else
    return &Row::Comment;
}

// Converts the rows of a document to rows of an autotransaction, and back. An autotransaction is a set of rows that the
// user gets by typing its code.
template <class Row> struct RowForm {
  std::function<AutoRow(const Row &row)> read;
  std::function<Row(const AutoRow &row)> make;
  int amountColumn; // byte offset of the amount field in `Row`
  // Optional: calculates the amount of the row that balances the document.
  std::function<void(Row &row)> balance = {};
};

// If the user has typed the code of an autotransaction (a stored set of rows) as the account, replaces his row by that
// set. Otherwise returns false. `difference`: all debits of the document less its credits.
template <class T>
bool ExpandTypedCode(Window window, T &record, int row, const m4val &difference, const RowForm<typename T::Row> &form) {
  const AutoRow typed = form.read(RowsOf(record)[row]);
  AutoRow above;
  const bool hasAbove = row > 0 && MatrixRowKind(window, row - 1) == 1;
  if (hasAbove) above = form.read(RowsOf(record)[row - 1]);
  const auto expanded = ExpandAutoTransaction(typed.account, hasAbove ? &above : nullptr, difference - typed.net());
  if (!expanded) return false;
  if (expanded->replaceAbove && !MayChangeRow(window, row - 1, &T::Row::Account, true)) return true;

  using Row = typename T::Row;
  OpenedRecord &opened = OpenedIn(window);
  RemoveRow(record, row), opened.rowDeleted(row);
  if (expanded->replaceAbove) RemoveRow(record, --row), opened.rowDeleted(row);
  int next = row;
  for (const AutoRow &added : expanded->rows) {
    if (MatrixRowCount(window) >= MatrixMaxRows(window)) {
      ShowLangMessage(msg::TooManyRows);
      break;
    }
    const auto made = form.make(added);
    // Rows of an autotransaction can have a text and a VAT code of their own. These count as typed, so that the program
    // does not replace them by those of the account.
    opened.rowInserted(next);
    if (added.text.view() != GetAccountName(added.account).view()) opened.typed(TextColumn<Row>(), next);
    if (!added.vatOfAccount && !added.vatCode.empty()) opened.typed(&Row::VATCode, next);
    MatRowInsert(T::number, &record, next++, &made);
    if (added.balances && form.balance) form.balance(RowsOf(record)[next - 1]);
  }
  const int open = row + expanded->unfinished;
  const bool isOpen = expanded->unfinished >= 0 && open < next;
  nextFocus = isOpen && !expanded->needsAccount ? CellNumberAt(window, open, form.amountColumn)
                                                : CellNumber(window, isOpen ? open : next, &T::Row::Account);
  InvalidateWindowRecord(window);
  return true;
}
