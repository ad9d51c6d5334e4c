// The places in a window where the user can type: the fields of the record, and the cells of its rows.
//
// Both share one numbering. The fields come first, from 1 in the order of the window's definition. The cells follow row
// by row: all rows of the record, and for each row the columns that the current tab shows. Focus, rules and errors use
// this number; a FieldRef has the offset in the record and the row.
//
//   SetField(window, &InvoiceVc::CustCode, customer.Code);        // changes the record and the screen
//   SetCell(window, row, &InvoiceVc::Row::Spec, item->Name);
//   FocusField(window, CellNumber(window, row, &InvoiceVc::Row::Quant));
//
// Only one place at a time has an editor. Call CommitFieldEdit before you read the record: it stores the typed text
// there.
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

#include <functional>
#include <type_traits>

// ---- numbers --------------------------------------------------------------------------------------------------------

FieldRef FieldAt(Window window, int number); // the offset is -1 if there is no such place
// The number of a place, or -1 if the window does not show it. Sets `tab` to the tab that shows the cell.
int FieldOfOffset(Window window, int offset);
int CellNumberOfPosition(Window window, const ErrorPosition &position, int &tab);
int LastFocusNumber(Window window);  // includes all rows that could still be added
int LastFilledNumber(Window window); // only rows that exist

template <class T, class Field> int FieldNumber(Window window, Field T::*field) {
  return FieldOfOffset(window, OffsetOf(field));
}
// The number of a cell on the current tab, -1 if that does not show it.
int CellNumberAt(Window window, int row, int column);
template <class Row, class Field> int CellNumber(Window window, int row, Field Row::*column) {
  return CellNumberAt(window, row, OffsetOf(column));
}

// ---- focus and editing ------------------------------------------------------------------------------------------------

// Commits the text that is being edited, then opens the editor at this place. False: the place cannot be edited, or the
// text could not be committed.
bool FocusField(Window window, int number);
// Puts the typed text into the record and calls the rules. False: the field cannot take the text. Then a message was
// shown, and the editor stays open.
bool CommitFieldEdit(Window window);
// Commits the typed text, does the work, and reopens the editor with the same selection. The editor stays closed if the
// work has moved the focus or scrolled the field away. Does nothing if the field cannot take the typed text.
void AmidTyping(Window window, const std::function<void()> &work);

// Whether the user may change the place while the record is in this state. With `show` a message says why not.
bool MayEditField(Window window, int number, RecordState state, Editable editable, bool show);
bool MayEditFocusField(Window window, bool show); // asks for the place that has the editor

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
// Does nothing if there is no such row.
template <class Row, class Field>
void SetCell(Window window, int row, Field Row::*column, const std::type_identity_t<Field> &value) {
  const auto rows = ShownRows<Row>(window);
  if (row < 0 || row >= static_cast<int>(rows.size())) return;
  rows[row].*column = value;
  RedrawCellAt(window, row, OffsetOf(column));
}

// Repaints the contents when the current event is over, once, however often this is called.
void InvalidateWindowRecord(Window window);
