// What windows with account rows have in common: an account that is typed may bring rows with it, and Enter then goes on
// where the user has something left to type.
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

// Where Enter goes instead of where it would; 0 for nowhere else. Whatever is typed forgets it first.
extern int nextFocus;

// Rules change in a row only what the user could type there himself.
template <class Row, class Field> bool MayChangeRow(Window window, int row, Field Row::*column, bool show) {
  return !IsMatrixRowClosed(window, row) && AskMayEditField(window, CellNumber(window, row, column), show);
}

template <class Row> constexpr auto TextColumn() {
  if constexpr (requires { &Row::RowText; })
    return &Row::RowText;
  else
    return &Row::Comment;
}

// How the rows of a document are turned into those that autotransactions know, and back.
template <class Row> struct RowForm {
  std::function<AutoRow(const Row &row)> read;
  std::function<Row(const AutoRow &row)> make;
  int amountColumn; // its offset
  // Of a row that takes what the others lack, where that is more than a difference of amounts.
  std::function<void(Row &row)> balance = {};
};

// Puts the rows of an autotransaction in the place of the code that was typed as the account of a row. False: there is no
// such code. `difference` is what the document has in debits less credits.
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
    opened.rowInserted(next); // its own text and VAT code are as good as typed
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
