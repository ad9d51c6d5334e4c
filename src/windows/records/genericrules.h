// What happens in all windows, for example when the user clicks OK. A module can add functions for its own windows,
// such as `mayEditField` (WindowRules in events.h). They are called first, and then the function in this file, such as
// GenericMayEditField. Only for inserting and deleting rows, the module's function replaces the one in this file.
//
// Most of these functions look up the window's class in a table:
//
// | Table | File |
// | what can be changed after an approval, rows, Enter, the first field | genericrules.cpp |
// | codes that are checked when typed | lookups.cpp |
// | windows to choose from | choices.cpp |
// | Print and the items of their own menus | recordcommands.cpp |
// | default settings of reports and jobs | specifications.cpp |
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

bool GenericShowsTick(Window window, FieldRef control); // false: the check box is drawn without its tick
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
