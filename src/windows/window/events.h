// What modules have to say about windows: the rules of a window class, in a table as those of registers.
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
// The module's door hands them over with AddWindowRules. Every function is optional and gets the record in the window.
// Several rooms may have rules for one class. After them the generic ones are asked (genericrules.h), unless one has
// refused; only whether rows may be inserted and deleted is settled by the class alone, when it has a function for it.
#pragma once

#include "database/records/rules.h"
#include "windows/window/window.h"

template <class T> struct WindowRulesFor {
  int windowClass = 0;

  // ---- asked: false refuses
  // A check box, radio button or push button is about to be used.
  bool (*mayUseControl)(Window window, T &record, FieldRef control) = nullptr;
  bool (*mayEditRecord)(Window window, T &record) = nullptr; // before it is locked
  // `show`: it tells the user why not.
  bool (*mayEditField)(Window window, T &record, FieldRef field, bool show) = nullptr;
  bool (*mayInsertRow)(Window window, T &record, int row) = nullptr;
  bool (*mayDeleteRow)(Window window, T &record, int row) = nullptr;
  bool (*mayCloseRow)(Window window, T &record, int row) = nullptr; // strike it out, when it may not be deleted
  bool (*beforeQueueJob)(Window window, T &record) = nullptr;       // a specification that goes to the job list
  // Before every store of the window, be it to go on to the next record. Also in a client, whose server would not ask.
  bool (*mayStore)(Window window, T &record) = nullptr;

  // ---- asked: false when the rule has done it
  bool (*beforeDefaultAction)(Window window, T &record) = nullptr;     // of Enter and OK
  bool (*rowEnter)(Window window, T &record, FieldRef from) = nullptr; // Enter moves the focus on from there

  // How many fields of its key a list compares when it is searched; 1 without a rule, which may fill in the others.
  int (*searchedFields)(Window window, T &record) = nullptr;

  // ---- told
  void (*activated)(Window window, T &record) = nullptr; // whenever other commands may have become possible
  void (*afterOpen)(Window window, T &record) = nullptr; // before its record is read
  void (*fieldFocused)(Window window, T &record, FieldRef field) = nullptr;
  // What follows from it in the record is known to the rules of its register. Rows that are inserted for the user are
  // written with Shown.
  void (*fieldStored)(Window window, const T &record, FieldRef field, bool changed) = nullptr;
  // The same for whoever compares: `before` is the record without what was typed.
  void (*fieldStoredAfter)(Window window, const T &record, const T &before, FieldRef field, bool changed) = nullptr;
  void (*currentRowChanged)(Window window, const T &record, int row) = nullptr; // -1: the focus has left the rows
  void (*rowsChanged)(Window window, T &record, int row) = nullptr;             // one was deleted or struck out
  // `changed`: of a check box or radio button that really changed its field; of a push button always.
  void (*buttonPressed)(Window window, T &record, FieldRef control, bool changed) = nullptr;
  void (*menuItem)(Window window, T &record, int item) = nullptr; // of the class's own menu, from 1
  void (*runOrPrint)(Window window, T &record) = nullptr;
  void (*pickSelected)(Window window, T &record) = nullptr;      // in a list from which a field takes a code
  void (*initSpecification)(Window window, T &record) = nullptr; // opened from a navigator

  // ---- fields and cells of the type ftComputed: what they show, and what becomes of a text typed there
  str255 (*computedText)(Window window, T &record, FieldRef field) = nullptr;
  void (*storeComputed)(Window window, T &record, FieldRef field, std::string_view text) = nullptr;
  str255 (*computedColumn)(const T &record) = nullptr; // in the rows of a list
};

class WindowRules;
void AddWindowRules(std::span<const WindowRules> rules);
bool HasWindowRules(int windowClass);
void ForgetWindowRules(); // tests begin without any

// ---- raising them ---------------------------------------------------------------------------------------------------
// The code of this room does, and the rules of one class that do the work of another.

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
void TellFieldStored(Window window, int field, bool changed, const void *before = nullptr); // null: as it is now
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
