// The record in a window on its way from and to the database.
//
// A stored record is locked when the user begins to change it, and until it is stored, reverted or its window closes.
// What leaves a changed record stores it first, without asking; when that fails, it stays, with the focus on the place
// that is wrong.
#pragma once

#include "database/records/needs.h" // ErrorPosition
#include "windows/window/window.h"

void SetRecordState(Window window, RecordState state); // with title and contents

inline Recid StoredRecordId(Window window) { // 0 while a new one is typed, though that can give way to the one before
  return WindowRecordState(window) == RecordState::newRecord ? 0 : WindowRecordId(window);
}
void LoadWindowRecord(Window window, Recid id); // lists and settings have no id. The caller sets state and refreshes
// Before something is made of the stored record that it shows. False: that was deleted, as the user is told.
bool ReadWindowRecordAgain(Window window);
void ShowRecordsAsStored(); // in all windows, where somebody else or a job has changed what nobody is editing
bool NewRecordInWindow(Window window);
bool DuplicateRecordInWindow(Window window);
void NextRecordInWindow(Window window);
void PreviousRecordInWindow(Window window);
// When it is only viewed so far. False: the command ends. The record may not be changed, or the lock has brought a newer
// version than the one that the user meant.
bool LockRecordForEdit(Window window);
// The same before something is typed into the place that has the editor, when that may be changed.
bool BeginTyping(Window window);
void RevertWindowRecord(Window window);
void DeleteWindowRecord(Window window);

bool IsAsBegun(Window window);           // nothing was typed into its new record, or changed in the stored one
bool StoreRecordOfWindow(Window window); // false: it failed. True also when there was nothing to store
bool StoreWindowRecord(Window window);   // the same as OK: afterwards a window that has an owner closes
bool StoreBlockWindow(Window window);    // settings; closes the window

void FocusErrorPosition(Window window, const ErrorPosition &position);

struct PossibleCommands {
  bool ok = false, revert = false, newRecord = false, duplicate = false;
};
PossibleCommands WindowCommandState(Window window);
