// Reads the record of a window from the database, and locks, changes, stores and deletes it.
//
// A stored record is locked when the user begins to change it. The lock ends when the record is stored or reverted, or
// when its window closes. Commands that show another record first store the changed one without asking. If it cannot be
// stored, the window still shows it, with the focus on the field with the error.
#pragma once

#include "database/records/needs.h"
#include "windows/window/window.h"

void SetRecordState(Window window, RecordState state); // the title then shows the new state, such as "Invoice: New"

inline Recid StoredRecordId(Window window) { // 0 if the record was never stored
  return WindowRecordState(window) == RecordState::newRecord ? 0 : WindowRecordId(window);
}
// Reads the record into the window. `id` is ignored for lists and settings. The caller then calls SetRecordState and
// repaints the window.
void LoadWindowRecord(Window window, Recid id);
// Reads the record again, as another user may have changed it. Call this before you print it or make another document
// from it. False: the record was deleted, and a message was shown.
bool ReadWindowRecordAgain(Window window);
// Refreshes all windows whose record was changed by a job or another user, except those being edited.
void ShowRecordsAsStored();
bool NewRecordInWindow(Window window);
bool DuplicateRecordInWindow(Window window);
void NextRecordInWindow(Window window);
void PreviousRecordInWindow(Window window);
// Every command that changes the record has to call this first. It locks the record. Returns false if the record may
// not be changed now, or if another user has changed it meanwhile: the window then shows his changes.
bool LockRecordForEdit(Window window);
// Call this before text is typed into the editor: it locks the record. False: the field may not be changed.
bool BeginTyping(Window window);
void RevertWindowRecord(Window window);
void DeleteWindowRecord(Window window);

bool IsAsBegun(Window window);           // true if the user has not typed or changed anything
bool StoreRecordOfWindow(Window window); // false if the changes could not be stored
// For the OK button: stores the record. Then closes the window if the user has opened it from another window, for
// example to add a new customer while he writes an invoice.
bool StoreWindowRecord(Window window);
bool StoreBlockWindow(Window window); // stores settings and closes the window

void FocusErrorPosition(Window window, const ErrorPosition &position);

struct PossibleCommands {
  bool ok = false, revert = false, newRecord = false, duplicate = false;
};
PossibleCommands WindowCommandState(Window window);
