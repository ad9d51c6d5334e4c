/*
 * Connects windows to the rule functions registered for their class. AddWindowRules collects the
 * rules in classRules, and the other functions look them up there by the class of the window.
 * Events go to each rule that is set, a question ends at the first refusal, and computed texts
 * come from the first rule that supplies them.
 */
#include "windows/window/events.h"

#include "registers/RcVc.h"
#include "windows/jobs/specifications.h"
#include "windows/records/fields.h"
#include "windows/records/genericrules.h"

#include <algorithm>
#include <map>
#include <vector>

// Most functions in this file first call the functions that modules have added for the window's class (WindowRules),
// and then the default function for all windows (genericrules.h).

namespace {

// The rules of a class are called in the order in which they were added. Tell and Ask loop over
// these vectors directly, so a rule function must not add rules for its own class or clear the map
// while it runs.
std::map<int, std::vector<WindowRules>> classRules;

const std::vector<WindowRules> &RulesOf(int windowClass) {
  // The function returns a reference, so the empty list must outlive the call.
  static const std::vector<WindowRules> none;
  const auto rules = classRules.find(windowClass);
  return rules == classRules.end() ? none : rules->second;
}

// The arguments are passed by value, so one rule cannot change what the next one receives.
template <class Rule, class... Arguments> void Tell(Rule WindowRules::*rule, Window window, Arguments... arguments) {
  for (const WindowRules &rules : RulesOf(WindowClassOf(window)))
    if (rules.*rule) (rules.*rule)(window, arguments...);
}

enum class Answer { none, yes, no };
// Returns none if no rule of the class answers this question, which callers can tell apart from
// yes. The first refusal ends the loop: if the first rule agrees and the second refuses, the
// answer is no and a third is not asked.
template <class Rule, class... Arguments> Answer Ask(Rule WindowRules::*rule, Window window, Arguments... arguments) {
  Answer answer = Answer::none;
  for (const WindowRules &rules : RulesOf(WindowClassOf(window)))
    if (rules.*rule) {
      if (!(rules.*rule)(window, arguments...)) return Answer::no;
      answer = Answer::yes;
    }
  return answer;
}

// An item outside the list of controls keeps its number but gets offset -1.
FieldRef ControlRef(Window window, int item) {
  const auto &controls = WindowDefinition(window).controls;
  const bool exists = item >= 0 && item < static_cast<int>(controls.size());
  return {.number = item, .offset = exists ? controls[item].offset : -1};
}

} // namespace

void AddWindowRules(std::span<const WindowRules> rules) {
  for (const WindowRules &rule : rules) classRules[rule.windowClass].push_back(rule);
}
// True as soon as one entry was added for the class, even if none of its functions is set.
bool HasWindowRules(int windowClass) { return classRules.contains(windowClass); }
void ForgetWindowRules() { classRules.clear(); }

// ---- questions ------------------------------------------------------------------------------------------------------

bool AskMayUseControl(Window window, int item) {
  const FieldRef control = ControlRef(window, item);
  // A rule can only refuse here. After yes or none the default is still asked, and it can refuse
  // too.
  return Ask(&WindowRules::mayUseControl, window, control) != Answer::no && GenericMayUseControl(window, control);
}
bool AskMayEditRecord(Window window) {
  return Ask(&WindowRules::mayEditRecord, window) != Answer::no && GenericMayEditRecord(window);
}
bool AskMayEditField(Window window, int field, bool show) {
  const FieldRef place = FieldAt(window, field);
  return Ask(&WindowRules::mayEditField, window, place, show) != Answer::no && GenericMayEditField(window, place, show);
}
bool AskMayInsertRow(Window window, int row) {
  // Unlike in the questions above, a rule's yes or no replaces the default, which decides only if
  // no rule answers.
  const Answer answer = Ask(&WindowRules::mayInsertRow, window, row);
  return answer == Answer::none ? GenericMayInsertRow(window, row) : answer == Answer::yes;
}
bool AskMayDeleteRow(Window window, int row) {
  const Answer answer = Ask(&WindowRules::mayDeleteRow, window, row);
  return answer == Answer::none ? GenericMayDeleteRow(window, row) : answer == Answer::yes;
}
// There is no default: without a rule the answer is false.
bool AskMayCloseRow(Window window, int row) { return Ask(&WindowRules::mayCloseRow, window, row) == Answer::yes; }
bool AskBeforeQueueJob(Window window) {
  return Ask(&WindowRules::beforeQueueJob, window) != Answer::no && GenericBeforeQueueJob(window);
}
// Without a rule the answer is true, as only a refusal counts.
bool AskMayStore(Window window) { return Ask(&WindowRules::mayStore, window) != Answer::no; }
bool AskBeforeDefaultAction(Window window) {
  return Ask(&WindowRules::beforeDefaultAction, window) != Answer::no && GenericBeforeDefaultAction(window);
}
bool AskRowEnter(Window window, int field) {
  const FieldRef from = FieldAt(window, field);
  return Ask(&WindowRules::rowEnter, window, from) != Answer::no && GenericRowEnter(window, from);
}

int AskSearchedFields(Window window) {
  // The first rule that is set decides alone, and later ones are not called.
  for (const WindowRules &rules : RulesOf(WindowClassOf(window)))
    if (rules.searchedFields) return rules.searchedFields(window);
  return 1;
}

// ---- events ---------------------------------------------------------------------------------------------------------

void TellActivated(Window window) {
  Tell(&WindowRules::activated, window);
  GenericActivated(window);
}
void TellAfterOpen(Window window) {
  Tell(&WindowRules::afterOpen, window);
  GenericAfterOpen(window);
}
void TellFieldFocused(Window window, int field) {
  const FieldRef place = FieldAt(window, field);
  Tell(&WindowRules::fieldFocused, window, place);
}
void TellFieldStored(Window window, int field, bool changed, const void *before) {
  // The place is looked up once, before any rule runs, so all of them and the default get the same
  // one.
  const FieldRef place = FieldAt(window, field);
  Tell(&WindowRules::fieldStored, window, place, changed);
  // Starts only after all fieldStored rules have run, also those of entries added later. Only
  // these rules receive `before`.
  Tell(&WindowRules::fieldStoredAfter, window, before, place, changed);
  GenericFieldStored(window, place, changed);
}
void TellCurrentRowChanged(Window window, int row) { Tell(&WindowRules::currentRowChanged, window, row); }
void TellRowsChanged(Window window, int row) { Tell(&WindowRules::rowsChanged, window, row); }
void TellButtonPressed(Window window, int item, bool changed) {
  const FieldRef control = ControlRef(window, item);
  Tell(&WindowRules::buttonPressed, window, control, changed);
}

// Runs a command of the menu "Operations". Does nothing if a field has the focus and its text is no valid value.
void TellMenuItem(Window window, int item) {
  AmidTyping(window, [&] {
    Tell(&WindowRules::menuItem, window, item);
    GenericMenuItem(window, item);
  });
}
void TellRunOrPrint(Window window) {
  AmidTyping(window, [&] {
    Tell(&WindowRules::runOrPrint, window);
    GenericRunOrPrint(window);
  });
}

void TellPickSelected(Window window) {
  Tell(&WindowRules::pickSelected, window);
  GenericPickSelected(window);
}
void TellInitSpecification(Window window) {
  InitReportSpec(Shown<RcVc>(window), WindowClassOf(window)); // clears the settings, then fills in the default ones
  // Runs last, so that the rules can replace the default settings.
  Tell(&WindowRules::initSpecification, window);
}

// ---- computed fields ------------------------------------------------------------------------------------------------

str255 ComputedText(Window window, int field) {
  const FieldRef place = FieldAt(window, field);
  // The first rule that is set supplies the text, even if it is empty; the default is not tried
  // after it.
  for (const WindowRules &rules : RulesOf(WindowClassOf(window)))
    if (rules.computedText) return rules.computedText(window, place);
  return GenericComputedText(window, place);
}
void StoreComputed(Window window, int field, std::string_view text) {
  const FieldRef place = FieldAt(window, field);
  for (const WindowRules &rules : RulesOf(WindowClassOf(window)))
    if (rules.storeComputed) return rules.storeComputed(window, place, text);
  GenericStoreComputed(window, place, text);
}
// Takes a class and a record instead of a window. Without a rule the text is empty.
str255 ComputedColumn(int windowClass, const void *record) {
  for (const WindowRules &rules : RulesOf(windowClass))
    if (rules.computedColumn) return rules.computedColumn(record);
  return {};
}
