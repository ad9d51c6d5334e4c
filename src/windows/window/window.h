// The open windows: finding, creating and closing them, and access to their records.
//
// Each window has a number, 1 to 100; 0 means no window. A window can be closed while other code still uses its number.
// That code needs no check: a closed window has no class and an empty record, and changes to that record are lost.
//
//   InvoiceVc &invoice = Shown<InvoiceVc>(window);                   // the record in the window, which the user edits
//   for (InvoiceVc::Row &row : RowsOf(invoice)) ...
//   if (Loaded<InvoiceVc>(window).OKFlag) return false;              // the same record as it was last read or stored
//   for (PayModesBlock &mode : ShownRows<PayModesBlock>(window)) ...  // settings that are rows
//
// Changes to the record are visible only after a repaint. SetField (fields.h) changes a field and repaints it.
#pragma once

#include "definitions/language.h"
#include "definitions/recid.h"
#include "definitions/record.h"
#include "desk/desktop.h"

#include <any>

using Window = int;
constexpr Window LastWindow = 100;

enum class RecordState : std::int16_t {
  view = 0, // shows a stored record; nothing was changed
  newRecord = 1,
  edit = 2, // changing a stored record, which is locked
  deleting = 3,
  list = 4,   // a list; the keys move its selection
  search = 5, // a list; the user types into its search line
};

// ---- opening and closing ------------------------------------------------------------------------------------------
// These functions neither read nor store the record. Usually you call OpenWindowOfClass instead, which reads it, and
// CloseWindowAsk, which asks the user whether to store it (commands.h).

Window CreateWindowOfClass(int windowClass); // without a record; 0 if 100 windows are open
void CloseWindowSlot(
    Window window); // closes it and the windows that it owns, except bars (wtBar), without asking; unlocks its record

bool WindowClassDefined(int windowClass);
// Returns an open window of this class, or 0 if there is none. If there are several, returns the one with the lowest
// number.
Window FindWindowOfClass(int windowClass);
bool IsWindowOpen(Window window);

// ---- what it shows ------------------------------------------------------------------------------------------------

int WindowClassOf(Window window); // 0 for none
const WindowDesc &WindowDefinition(Window window);
WindowType WindowTypeOf(Window window);
Register WindowRegister(Window window); // 0 for none
RecordState WindowRecordState(Window window);
Recid WindowRecordId(Window window); // in RecordState::newRecord: the id of the record that was shown before, or 0
Window WindowOwner(Window window);   // the window from which it was opened, 0 for none
int WindowFocusField(Window window); // number of the field or cell that has the focus, 0 for none

inline bool IsChanging(Window window) { // true if its record is new or being changed
  return WindowRecordState(window) == RecordState::edit || WindowRecordState(window) == RecordState::newRecord;
}
int WindowCurrentRow(Window window);    // row that has the focus, from 0; -1 for none
int SavedMatrixRowCount(Window window); // rows that the record had when it was last read or stored

void *WindowRecordBuffer(Window window); // null if the window has no record
const void *WindowOriginalRecord(Window window);

template <class T> T &Shown(Window window);
template <class T> const T &Loaded(Window window);
template <class T> std::span<T> ShownRows(Window window);

// Keeps an object of the type T until the record is stored, or the window shows another one. It can remember, for
// example, that the user has answered a question.
template <class T> T &NotesOf(Window window);

// ---- the window itself --------------------------------------------------------------------------------------------

// Repaints the whole window; 0: all windows. InvalidateWindowRecord (fields.h) repaints only the contents.
void InvalidateWindow(Window window);
bool IsWindowIconic(Window window);
void BringWindowForward(Window window);
void RestoreWindow(Window window);
// Call this after the record was read, created or stored: it scrolls the rows back to the first one.
void RefreshRecordWindow(Window window);

// ---- list boxes: lists of texts that some windows have --------------------------------------------------------------

bool WindowHasListBox(Window window);
void ListBoxSelectFirst(Window window); // selects the first line, and moves the keyboard focus to the list
int ListBoxSelection(Window window);    // -1 for none

// ---- typed records --------------------------------------------------------------------------------------------------

// The record in the window. If the window is closed or its record is smaller than `size`, returns an empty buffer, and
// changes to it are lost.
void *RecordOfSize(Window window, std::size_t size, bool loaded);
Handle &WindowRowsHandle(Window window); // the record's rows; an empty Handle if it cannot have rows

std::any &AnyNotesOf(Window window);
template <class T> T &NotesOf(Window window) {
  std::any &notes = AnyNotesOf(window);
  if (!std::any_cast<T>(&notes)) notes = T();
  return *std::any_cast<T>(&notes);
}

struct WithoutRecord {}; // for windows without a record: WindowRulesFor<WithoutRecord> (events.h)

template <class T> T &Shown(Window window) {
  if constexpr (std::is_empty_v<T>) {
    static T none;
    return none;
  } else {
    return *static_cast<T *>(RecordOfSize(window, sizeof(T), false));
  }
}
template <class T> const T &Loaded(Window window) {
  return *static_cast<const T *>(RecordOfSize(window, sizeof(T), true));
}
template <class T> std::span<T> ShownRows(Window window) { return HandleItems<T>(WindowRowsHandle(window)); }
