#include "windows/records.h"

void SetRecordState(Window, RecordState) {}
void MarkRecordEdited(Window) {}
void LoadWindowRecord(Window, Recid) {}
bool NewRecordInWindow(Window) { return {}; }
void DuplicateRecordInWindow(Window) {}
void NextRecordInWindow(Window) {}
void PreviousRecordInWindow(Window) {}
void LockRecordForEdit(Window) {}
void RevertWindowRecord(Window) {}
void DeleteWindowRecord(Window) {}
bool StoreRecordOfWindow(Window) { return true; }
bool StoreWindowRecord(Window) { return true; }
bool InsertWindowRecord(Window) { return {}; }
bool UpdateWindowRecord(Window) { return {}; }
bool StoreBlockWindow(Window) { return {}; }
void SearchWindowByKey(Window) {}
void FocusErrorPosition(Window, const ErrorPosition &) {}
PossibleCommands WindowCommandState(Window) { return {}; }
