// WindowRulesFor<T> (events.h) is a different type for each record type T. WindowRules has the same functions, but
// without the record as a parameter, so that one table can have them for all windows.
#pragma once

#include <functional>

// Removes the record type from the rules of one window class, so that tables for different records
// can stand in one array. The constructor wraps each function pointer that is set; when a wrapper
// gets a window, it fetches the record through Shown<T> and passes it on with the other arguments.
// Rules that are not set stay empty functions, so test a member before calling it. Two members
// take a record as an untyped pointer, which is cast back to T without a check: it must point to
// the record type of this table.
class WindowRules {
  // Returns a function that needs only the window: it calls `rule` with the window's record.
  template <class T, class Answer, class... Arguments>
  static std::function<Answer(Window, Arguments...)> onWindow(Answer (*rule)(Window, T &, Arguments...)) {
    // An empty std::function tests as false. A lambda around the null pointer would test as true
    // and hide that the rule is missing.
    if (!rule) return {};
    // The record is fetched at the time of the call, so the table keeps no reference to a record
    // that may be gone.
    return [rule](Window window, Arguments... arguments) { return rule(window, Shown<T>(window), arguments...); };
  }

  template <class T> using Comparing = void (*)(Window, const T &record, const T &before, FieldRef field, bool changed);
  template <class T>
  static std::function<void(Window, const void *before, FieldRef field, bool changed)> comparing(Comparing<T> rule) {
    if (!rule) return {};
    return [rule](Window window, const void *before, FieldRef field, bool changed) {
      const T &record = Shown<T>(window);
      // Without `before`, the rule gets the current record twice and finds no difference between
      // them.
      rule(window, record, before ? *static_cast<const T *>(before) : record, field, changed);
    };
  }

public:
  // Not explicit, so that a WindowRulesFor<T> in the initializer of a WindowRules array is
  // converted. Only the function pointers are copied, so `rules` may be a temporary.
  template <class T>
  WindowRules(const WindowRulesFor<T> &rules)
      : windowClass(rules.windowClass), mayUseControl(onWindow(rules.mayUseControl)),
        mayEditRecord(onWindow(rules.mayEditRecord)), mayEditField(onWindow(rules.mayEditField)),
        mayInsertRow(onWindow(rules.mayInsertRow)), mayDeleteRow(onWindow(rules.mayDeleteRow)),
        mayCloseRow(onWindow(rules.mayCloseRow)), beforeQueueJob(onWindow(rules.beforeQueueJob)),
        mayStore(onWindow(rules.mayStore)), beforeDefaultAction(onWindow(rules.beforeDefaultAction)),
        rowEnter(onWindow(rules.rowEnter)), searchedFields(onWindow(rules.searchedFields)),
        activated(onWindow(rules.activated)), afterOpen(onWindow(rules.afterOpen)),
        fieldFocused(onWindow(rules.fieldFocused)), fieldStored(onWindow(rules.fieldStored)),
        fieldStoredAfter(comparing<T>(rules.fieldStoredAfter)), currentRowChanged(onWindow(rules.currentRowChanged)),
        rowsChanged(onWindow(rules.rowsChanged)), buttonPressed(onWindow(rules.buttonPressed)),
        menuItem(onWindow(rules.menuItem)), runOrPrint(onWindow(rules.runOrPrint)),
        pickSelected(onWindow(rules.pickSelected)), initSpecification(onWindow(rules.initSpecification)),
        computedText(onWindow(rules.computedText)), storeComputed(onWindow(rules.storeComputed)) {
    if (rules.computedColumn)
      computedColumn = [rule = rules.computedColumn](const void *record) {
        return rule(*static_cast<const T *>(record));
      };
  }

  int windowClass;
  std::function<bool(Window, FieldRef control)> mayUseControl;
  std::function<bool(Window)> mayEditRecord;
  std::function<bool(Window, FieldRef field, bool show)> mayEditField;
  std::function<bool(Window, int row)> mayInsertRow, mayDeleteRow, mayCloseRow;
  std::function<bool(Window)> beforeQueueJob, mayStore, beforeDefaultAction;
  std::function<bool(Window, FieldRef from)> rowEnter;
  std::function<int(Window)> searchedFields;
  std::function<void(Window)> activated, afterOpen;
  std::function<void(Window, FieldRef field)> fieldFocused;
  std::function<void(Window, FieldRef field, bool changed)> fieldStored;
  std::function<void(Window, const void *before, FieldRef field, bool changed)> fieldStoredAfter;
  std::function<void(Window, int row)> currentRowChanged, rowsChanged;
  std::function<void(Window, FieldRef control, bool changed)> buttonPressed;
  std::function<void(Window, int item)> menuItem;
  std::function<void(Window)> runOrPrint, pickSelected, initSpecification;
  std::function<str255(Window, FieldRef field)> computedText;
  std::function<void(Window, FieldRef field, std::string_view text)> storeComputed;
  std::function<str255(const void *record)> computedColumn;
};
