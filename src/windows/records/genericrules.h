// What windows of certain classes do where no module has a rule: lists by class and field, kept as tables. The arguments
// are those of events.h, and so are the answers.
//
// Whether rows may be inserted and deleted is asked here only for classes without a rule of their own for it.
//
// | Table | in |
// | what an approval leaves open, rows, Enter, the first field | genericrules.cpp |
// | names that follow a code | lookups.cpp |
// | windows to choose from | choices.cpp |
// | Print and the items of their own menus | recordcommands.cpp |
// | what specifications begin with | specifications.cpp |
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

bool GenericShowsTick(Window window, FieldRef control); // false: its box stays empty, whatever the field says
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

int FirstFocusField(int windowClass);   // of a new record
bool MayCreateRecords(int windowClass); // false: other records bring them about
