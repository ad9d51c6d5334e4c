// What windows of certain classes do where no module has a rule: long lists by class and field, kept as tables. The
// arguments are those of events.h, and so are the answers.
//
// Whether rows may be inserted and deleted is asked here only for classes without a rule of their own for it.
#pragma once

#include "windows/fieldref.h"
#include "windows/window.h"

bool GenericMayUseControl(Window window, FieldRef control);
bool GenericMayEditRecord(Window window);
bool GenericMayEditField(Window window, FieldRef field, bool show);
bool GenericMayInsertRow(Window window, int row);
bool GenericMayDeleteRow(Window window, int row);
bool GenericMayCloseRow(Window window, int row);
bool GenericBeforeQueueJob(Window window);
bool GenericBeforeDefaultAction(Window window);
bool GenericRowEnter(Window window, FieldRef from);
void GenericActivated(Window window);
void GenericAfterOpen(Window window);
void GenericFieldFocused(Window window, FieldRef field);
void GenericFieldStored(Window window, FieldRef field, bool changed);
void GenericRowCleared(Window window, int row);
void GenericRowsChanged(Window window, int row);
void GenericButtonPressed(Window window, FieldRef control, bool changed);
void GenericMenuItem(Window window, int item);
void GenericRunOrPrint(Window window);
void GenericPickSelected(Window window);
void GenericAfterBlockStored(Window window);

str255 GenericComputedText(Window window, FieldRef field);
void GenericStoreComputed(Window window, FieldRef field, std::string_view text);

int FirstFocusField(int windowClass); // of a new record
