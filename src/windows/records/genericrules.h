// The common rules of all windows. Some details differ by window, and are in these files:
//
//   genericrules.cpp     where Enter moves the focus in rows
//   lookups.cpp          codes that are checked when typed
//   choices.cpp          codes that the user can choose from a list
//   recordcommands.cpp   Print and the items of the menu "Operations"
//   specifications.cpp   default settings of reports and jobs
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

bool GenericShowsTick(Window window, FieldRef control); // false: hides the tick of a check box that is set
bool GenericMayUseControl(Window window, FieldRef control);
bool GenericMayEditRecord(Window window);
bool GenericMayEditField(Window window, FieldRef field, bool show);
bool GenericMayInsertRow(Window window, int row);
bool GenericMayDeleteRow(Window window, int row);
bool GenericBeforeQueueJob(Window window);
bool GenericBeforeDefaultAction(Window window);
bool GenericRowEnter(Window window, FieldRef from);
void GenericActivated(Window window);
void GenericAfterOpen(Window window);
void GenericFieldStored(Window window, FieldRef field, bool changed);
void GenericMenuItem(Window window, int item);
void GenericRunOrPrint(Window window);
void GenericPickSelected(Window window);

str255 GenericComputedText(Window window, FieldRef field);
void GenericStoreComputed(Window window, FieldRef field, std::string_view text);

int FirstFocusField(int windowClass);   // where the focus begins in a new record
bool MayCreateRecords(int windowClass); // false: the user cannot create them, as they are made from other records
