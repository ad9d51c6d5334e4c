// Everything in a window in which the user can type: the fields of the record, and the cells of its rows.
//
// Both share one numbering. The fields come first, from 1 in the order of the window's definition. The cells follow row
// by row: all rows of the record, and for each row the columns that the current tab shows. FocusField, for example,
// takes this number. A FieldRef has the offset in the record and the row instead.
//
//   SetField(window, &InvoiceVc::CustCode, customer.Code);        // changes the record and the screen
//   SetCell(window, row, &InvoiceVc::Row::Spec, item->Name);
//   FocusField(window, CellNumber(window, row, &InvoiceVc::Row::Quant));
//
// While the user types, the text is in an editor, and the record still has the old value. CommitFieldEdit puts the text
// into the record: call it before you read the record.
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

#include <functional>
#include <type_traits>

// ---- numbers --------------------------------------------------------------------------------------------------------

FieldRef FieldAt(Window window, int number); // the offset is -1 if no field or cell has this number
// The number of a field or cell, or -1 if the window does not show it. `tab` is set to the tab that shows the cell.
int FieldOfOffset(Window window, int offset);
int CellNumberOfPosition(Window window, const ErrorPosition &position, int &tab);
int LastFocusNumber(Window window);  // number of the last cell, including rows that the user could still add
int LastFilledNumber(Window window); // number of the last cell in the last row that exists

template <class T, class Field> int FieldNumber(Window window, Field T::*field) {
  return FieldOfOffset(window, OffsetOf(field));
}
// The number of a cell, or -1 if the current tab does not show its column.
int CellNumberAt(Window window, int row, int column);
template <class Row, class Field> int CellNumber(Window window, int row, Field Row::*column) {
  return CellNumberAt(window, row, OffsetOf(column));
}

// ---- focus and editing ------------------------------------------------------------------------------------------------

// Moves the focus to the field or cell `number`: commits the text that is being typed, then opens the editor there.
// False: the typed text is no valid value, or the field cannot have the focus.
bool FocusField(Window window, int number);
// Puts the typed text into the record, and fills in the fields that depend on it. Returns false, after a message, if
// the text is no valid value.
bool CommitFieldEdit(Window window);
// Puts the typed text into the record, calls `work`, and opens the editor again. Does not call `work` if the text is no
// valid value.
void AmidTyping(Window window, const std::function<void()> &work);

// Whether the user may change this field or cell while the record is in `state`. If not, shows a message, but only if
// `show` is true.
bool MayEditField(Window window, int number, RecordState state, Editable editable, bool show);
bool MayEditFocusField(Window window, bool show); // whether the user may change the field or cell that has the focus

// ---- setting and showing ----------------------------------------------------------------------------------------------

void RedrawFieldAt(Window window, int offset);
void RedrawCellAt(Window window, int row, int column);

template <class T, class Field> void RedrawField(Window window, Field T::*field) {
  RedrawFieldAt(window, OffsetOf(field));
}
template <class T, class Field>
void SetField(Window window, Field T::*field, const std::type_identity_t<Field> &value) {
  Shown<T>(window).*field = value;
  RedrawField(window, field);
}
// Does nothing if the record has no row `row`.
template <class Row, class Field>
void SetCell(Window window, int row, Field Row::*column, const std::type_identity_t<Field> &value) {
  const auto rows = ShownRows<Row>(window);
  if (row < 0 || row >= static_cast<int>(rows.size())) return;
  rows[row].*column = value;
  RedrawCellAt(window, row, OffsetOf(column));
}

// Repaints the window's contents once, when the current event is over. So it can be called often.
void InvalidateWindowRecord(Window window);
