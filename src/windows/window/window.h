// The open windows: their numbers, and what rules may ask of them.
//
// A window is known by its number, 1 to 100; 0 is none. Whoever works with a window may find that it was closed
// meanwhile, by a rule or by the user. Nothing needs to be checked for that: such a window has no class, its record is
// empty, and what is written there is lost.
//
//   InvoiceVc &invoice = Shown<InvoiceVc>(window);                   // the record in the window, which the user edits
//   for (InvoiceVc::Row &row : RowsOf(invoice)) ...
//   if (Loaded<InvoiceVc>(window).OKFlag) return false;              // the same record as it was last read or stored
//   for (PayModesBlock &mode : ShownRows<PayModesBlock>(window)) ...  // settings that are rows
//
// What is changed here shows only after a repaint; fields.h sets a field and shows it.
#pragma once

#include "definitions/language.h"
#include "definitions/recid.h"
#include "definitions/record.h"
#include "desk/desktop.h"

#include <any>

using Window = int;
constexpr Window LastWindow = 100;

enum class RecordState : std::int16_t {
  view = 0, // as it is stored
  newRecord = 1,
  edit = 2, // stored, and locked for this window
  deleting = 3,
  list = 4,   // a list has the input
  search = 5, // the search line of a list has it
};

// ---- opening and closing ------------------------------------------------------------------------------------------
// commands.h has OpenWindowOfClass and CloseWindowAsk, which load the record and ask before anything gets lost.

Window CreateWindowOfClass(int windowClass); // empty; 0 when all numbers are in use
void CloseWindowSlot(
    Window window); // at once, with the lock on its record, and the windows that it owns but for those of type wtBar

bool WindowClassDefined(int windowClass);
// The one with the lowest number, 0 when none is open.
Window FindWindowOfClass(int windowClass);
bool IsWindowOpen(Window window);

// ---- what it shows ------------------------------------------------------------------------------------------------

int WindowClassOf(Window window); // 0 for none
const WindowDesc &WindowDefinition(Window window);
WindowType WindowTypeOf(Window window);
Register WindowRegister(Window window); // 0 for none
RecordState WindowRecordState(Window window);
Recid WindowRecordId(Window window); // 0: never stored
Window WindowOwner(Window window);   // that opened it, 0 for none
int WindowFocusField(Window window); // number of the field or cell that has the focus, 0 for none

inline bool IsChanging(Window window) { // its record is new, or being edited
  return WindowRecordState(window) == RecordState::edit || WindowRecordState(window) == RecordState::newRecord;
}
int WindowCurrentRow(Window window);    // row of the focus, from 0; -1 for none
int SavedMatrixRowCount(Window window); // rows that the record had when it was last read or stored

void *WindowRecordBuffer(Window window); // null without a record
const void *WindowOriginalRecord(Window window);

template <class T> T &Shown(Window window);
template <class T> const T &Loaded(Window window);
template <class T> std::span<T> ShownRows(Window window);

// What the rules of its class have to remember of the record until it is stored, such as what a question was about. It
// begins anew with every record.
template <class T> T &NotesOf(Window window);

// ---- the window itself --------------------------------------------------------------------------------------------

void InvalidateWindow(Window window); // paints all of it anew; 0: every window. fields.h repaints the contents
bool IsWindowIconic(Window window);
void BringWindowForward(Window window);
void RestoreWindow(Window window);
// After its record was read, made new or stored: the views go back to their start.
void RefreshRecordWindow(Window window);

// ---- the list of texts that some windows have -----------------------------------------------------------------------

bool WindowHasListBox(Window window);
void ListBoxSelectFirst(Window window); // and gives it the input
int ListBoxSelection(Window window);    // -1 for none

// ---- typed records --------------------------------------------------------------------------------------------------

// The record, or a place for what concerns nobody: the window is closed, or has a smaller record.
void *RecordOfSize(Window window, std::size_t size, bool loaded);
Handle &WindowRowsHandle(Window window); // of the record's rows; an empty one when it can have none

std::any &AnyNotesOf(Window window);
template <class T> T &NotesOf(Window window) {
  std::any &notes = AnyNotesOf(window);
  if (!std::any_cast<T>(&notes)) notes = T();
  return *std::any_cast<T>(&notes);
}

struct WithoutRecord {}; // for the rules of windows that have none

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
