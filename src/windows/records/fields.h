// The places in a window that can be typed into: the fields of its record, and the cells of its rows.
//
// Both share one numbering: the fields come first, from 1 in the order of the definition; then the cells, row by row,
// counted over all rows of the record and the columns that the current tab shows for that kind of row. Focus, rules
// and errors name a place by this number; a FieldRef tells what lies there.
//
//   SetField(window, &InvoiceVc::CustCode, customer.Code);        // into the record, and onto the screen
//   SetCell(window, row, &InvoiceVc::Row::Spec, item->Name);
//   FocusField(window, CellNumber(window, row, &InvoiceVc::Row::Quant));
//
// One place at a time has an editor. Whatever reads the record commits it first.
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

#include <functional>
#include <type_traits>

// ---- numbers --------------------------------------------------------------------------------------------------------

FieldRef FieldAt(Window window, int number); // its offset is -1 when nothing lies there
// The number of a place, -1 when the window does not show it. `tab` becomes the one that shows it.
int FieldOfOffset(Window window, int offset);
int CellNumberOfPosition(Window window, const ErrorPosition &position, int &tab);
int LastFocusNumber(Window window);  // with the rows that may still come
int LastFilledNumber(Window window); // of the places that are there

template <class T, class Field> int FieldNumber(Window window, Field T::*field) {
  return FieldOfOffset(window, OffsetOf(field));
}
// On the current tab.
int CellNumberAt(Window window, int row, int column);
template <class Row, class Field> int CellNumber(Window window, int row, Field Row::*column) {
  return CellNumberAt(window, row, OffsetOf(column));
}

// ---- focus and editing ------------------------------------------------------------------------------------------------

// Commits what is being edited, and opens the editor there. False: nothing can be edited there.
bool FocusField(Window window, int number);
// Puts the typed text into the record and tells the rules. False: the field cannot take all of it. The user has been told
// why, and goes on there.
bool CommitFieldEdit(Window window);
// For work that needs in the record what has been typed so far. Afterwards the user goes on where he was typing, unless
// the work has put the focus elsewhere or scrolled the place away. Nothing is done while a field cannot take its text.
void AmidTyping(Window window, const std::function<void()> &work);

// Whether the place may be changed while the record is in this state; with `show` the user is told why not.
bool MayEditField(Window window, int number, RecordState state, Editable editable, bool show);
bool MayEditFocusField(Window window, bool show); // the place that has the editor, now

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
// Nothing when there is no such row.
template <class Row, class Field>
void SetCell(Window window, int row, Field Row::*column, const std::type_identity_t<Field> &value) {
  const auto rows = ShownRows<Row>(window);
  if (row < 0 || row >= static_cast<int>(rows.size())) return;
  rows[row].*column = value;
  RedrawCellAt(window, row, OffsetOf(column));
}

// The contents are painted anew when the event at hand is over, however often this is called.
void InvalidateWindowRecord(Window window);
