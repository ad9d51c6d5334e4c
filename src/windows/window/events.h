// Modules can add functions for the windows of a class, which are called when something happens in such a window. Here
// they are called "rules".
//
//   std::span<const WindowRules> SalesWindowRules() {
//     static const WindowRules rules[] = {
//         WindowRulesFor<InvoiceVc>{
//             .windowClass = InvoiceClass,
//             .mayDeleteRow = [](Window window, InvoiceVc &, int) { return !Loaded<InvoiceVc>(window).OKFlag; },
//             .fieldStored = InvoiceFieldStored,
//             .menuItem = InvoiceMenuItem,
//         },
//     };
//     return rules;
//   }
//
// The module's door.cpp passes the table to AddWindowRules. Every rule is optional, and gets the record in the window.
// Several modules can have rules for the same class. When all have been called, the default rule for all windows is
// called (genericrules.h). It is not called if a rule has returned false to refuse something, such as a change. For
// inserting and deleting rows, a rule of the class replaces the default rule.
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

template <class T> struct WindowRulesFor {
  int windowClass = 0;

  // ---- questions; the rule returns false to refuse ------------------------------------------------------------------
  // A check box, radio button or push button is about to be used.
  bool (*mayUseControl)(Window window, T &record, FieldRef control) = nullptr;
  bool (*mayEditRecord)(Window window, T &record) = nullptr; // called before the record is locked
  // If the rule returns false, it also shows a message with the reason, but only if `show` is true.
  bool (*mayEditField)(Window window, T &record, FieldRef field, bool show) = nullptr;
  bool (*mayInsertRow)(Window window, T &record, int row) = nullptr;
  bool (*mayDeleteRow)(Window window, T &record, int row) = nullptr;
  bool (*mayCloseRow)(Window window, T &record, int row) = nullptr; // may a row that cannot be deleted be struck out?
  bool (*beforeQueueJob)(Window window, T &record) = nullptr;       // before a report goes to the job list
  // Called before the window stores its record, also if the user has not clicked OK but gone on to the next record. In
  // a client, this rule runs in the client itself, not in its server.
  bool (*mayStore)(Window window, T &record) = nullptr;

  // ---- commands; the rule returns false if it has done the work itself ----------------------------------------------
  bool (*beforeDefaultAction)(Window window, T &record) = nullptr;     // for Enter and OK
  bool (*rowEnter)(Window window, T &record, FieldRef from) = nullptr; // the user has pressed Enter in the field `from`

  // In a list, the user searches by the first fields of an index. Returns how many fields; the default is one. Ledger
  // transactions need two: their kind and their number.
  int (*searchedFields)(Window window, T &record) = nullptr;

  // ---- events; the rule returns nothing -----------------------------------------------------------------------------
  // Enables or disables commands. Called when the window becomes the current one, and when its record has changed.
  void (*activated)(Window window, T &record) = nullptr;
  void (*afterOpen)(Window window, T &record) = nullptr; // called before the window reads its record
  void (*fieldFocused)(Window window, T &record, FieldRef field) = nullptr;
  // Called after the user has typed in a field, mostly to show warnings or ask questions. The fields that depend on it
  // are already filled in. A rule that has to change the record itself can do so through Shown<T>(window).
  void (*fieldStored)(Window window, const T &record, FieldRef field, bool changed) = nullptr;
  // As fieldStored, but also gets the record as it was before the field was typed.
  void (*fieldStoredAfter)(Window window, const T &record, const T &before, FieldRef field, bool changed) = nullptr;
  void (*currentRowChanged)(Window window, const T &record, int row) = nullptr; // -1: the focus has left the rows
  void (*rowsChanged)(Window window, T &record, int row) = nullptr;             // a row was deleted or struck out
  // `changed`: true if a check box or radio button has a new value; always true for push buttons.
  void (*buttonPressed)(Window window, T &record, FieldRef control, bool changed) = nullptr;
  void (*menuItem)(Window window, T &record, int item) = nullptr; // `item`: position in the menu "Operations", from 1
  void (*runOrPrint)(Window window, T &record) = nullptr;
  // The user has chosen a record in a list that was opened for a field.
  void (*pickSelected)(Window window, T &record) = nullptr;
  void (*initSpecification)(Window window, T &record) = nullptr; // fills in default settings of a report or job

  // ---- fields and cells of the type ftComputed: get the text that they show, and store a typed text -----------------
  str255 (*computedText)(Window window, T &record, FieldRef field) = nullptr;
  void (*storeComputed)(Window window, T &record, FieldRef field, std::string_view text) = nullptr;
  str255 (*computedColumn)(const T &record) = nullptr; // text of a computed column in lists
};

class WindowRules;
void AddWindowRules(std::span<const WindowRules> rules);
bool HasWindowRules(int windowClass);
void ForgetWindowRules(); // for tests

// ---- calling the rules ----------------------------------------------------------------------------------------------
// src/windows calls these functions. A module needs them only if it fills in fields as if the user had typed them.

bool AskMayUseControl(Window window, int item);
bool AskMayEditRecord(Window window);
bool AskMayEditField(Window window, int field, bool show);
bool AskMayInsertRow(Window window, int row);
bool AskMayDeleteRow(Window window, int row);
bool AskMayCloseRow(Window window, int row);
bool AskBeforeQueueJob(Window window);
bool AskMayStore(Window window);
bool AskBeforeDefaultAction(Window window);
bool AskRowEnter(Window window, int field);
int AskSearchedFields(Window window);
void TellActivated(Window window);
void TellAfterOpen(Window window);
void TellFieldFocused(Window window, int field);
// `before`: the record before the field was changed; null if it was not changed.
void TellFieldStored(Window window, int field, bool changed, const void *before = nullptr);
void TellCurrentRowChanged(Window window, int row);
void TellRowsChanged(Window window, int row);
void TellButtonPressed(Window window, int item, bool changed);
void TellMenuItem(Window window, int item);
void TellRunOrPrint(Window window);
void TellPickSelected(Window window);
void TellInitSpecification(Window window);

str255 ComputedText(Window window, int field);
void StoreComputed(Window window, int field, std::string_view text);
str255 ComputedColumn(int windowClass, const void *record);

#include "windows/window/events_table.h"
