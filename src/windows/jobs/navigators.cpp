/*
 * Fills and runs the windows in which the user picks a report, document, job, register, module or
 * queued report. OpenNavigator sets the first choices, FillNavigator shows the entries that
 * EntriesOf builds, and RunNavigatorEntry finds the chosen entry again by its line number and acts
 * by window class. A report, document or job may first open a specification window, which gets an
 * RcVc made from the choices. For favourites, listedFavourites mirrors the lines on the screen,
 * while the settings hold the stored rows; FillNavigator brings the two together.
 */
#include "windows/jobs/navigators.h"

#include "blocks/RepDefsBlock.h"
#include "classes/frame.h"
#include "core/services.h"
#include "database/records/records.h"
#include "messages/Reports.h"
#include "output/jobqueue.h"
#include "output/pagesetup.h"
#include "output/runs.h"
#include "registers/RcVc.h"
#include "registers/RepDefVc.h"
#include "registers/RsVc.h"
#include "values/Medium.h"
#include "windows/frame/access.h"
#include "windows/frame/commands.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/window/controls.h"
#include "windows/window/events.h"
#include "windows/window/windowrecord.h"

#include <algorithm>
#include <functional>

namespace {

// Navigators are windows with a list of reports, jobs or registers to choose from. These are the values of their radio
// buttons.
namespace Show {
enum { all = 1, favourites = 2 }; // whether the list has all reports or the favourites
}
namespace Do {
enum { run = 1, openWindow = 2, pageSetup = 4 }; // what happens to the chosen report or document
}
namespace Jobs {
enum { exports = 1, imports = 2, maintenances = 3 }; // which jobs the list shows
}

// Refers to the window's own record, so it shows later changes of the radio buttons and must not
// be used after the window has closed.
const RsVc &ChoicesOf(Window window) { return Shown<RsVc>(window); }

// ---- what the lists hold ------------------------------------------------------------------------------------------------

using Entries = std::vector<JobEntry>;

// Keeps the order of `all`, on which the line numbers of the list depend.
Entries Offered(const Entries &all, bool (*may)(int number)) {
  Entries offered;
  for (const JobEntry &entry : all)
    if (IsEntryOfModule(entry.module) && may(entry.number)) offered.push_back(entry);
  return offered;
}

// The favourites in the list on the screen, line by line. The favourites in the settings may differ, because other
// users can change them at any time.
std::vector<RepDefsBlock> listedFavourites;

// Called only by FillNavigator, so that this copy changes together with the lines on the screen.
// Otherwise a line number could point to another favourite.
void ListFavourites() {
  listedFavourites.clear();
  for (const RepDefsBlock &favourite : SettingsRows<RepDefsBlock>())
    if (MayRunReport(favourite.RepNr)) listedFavourites.push_back(favourite);
}

// The lines of the list of favourites, which is the same in every module.
Entries Favourites() {
  Entries offered;
  for (const RepDefsBlock &favourite : listedFavourites) {
    JobEntry entry{.name = favourite.Name.str(), .number = favourite.RepNr};
    // A favourite is stored without the windows that belong to its report. So they are looked up here.
    const auto &known = TheLanguage().favourites;
    // A report that is missing from the table keeps the defaults of JobEntry for both windows.
    if (const auto report = std::ranges::find(known, entry.number, &FavouriteEntry::report); report != known.end()) {
      entry.specification = report->specification;
      entry.opens = report->opens;
    }
    offered.push_back(entry);
  }
  return offered;
}

// Each kind has its own check of the user's rights. Any value other than exports and imports gives
// the maintenances.
Entries JobsOf(int kind) {
  const Language &language = TheLanguage();
  switch (kind) {
  case Jobs::exports: return Offered(language.exports, MayRunReport);
  case Jobs::imports: return Offered(language.imports, MayRunImport);
  default: return Offered(language.maintenances, MayRunDocument);
  }
}

// A window that belongs to a settings block and to no register is checked by the rule for
// settings. All others are checked by their window class.
bool MayListWindow(int windowClass) {
  const WindowDesc &definition = GetWindowDef(windowClass);
  return definition.record > 0 || definition.block == 0 ? MayUseWindowClass(windowClass)
                                                        : MayUseSettingsWindow(windowClass);
}

// These entries have no number, only the class of the window that a choice opens.
Entries Registers() {
  Entries offered;
  for (const WindowEntry &entry : TheLanguage().windowList)
    if (IsEntryOfModule(entry.module) && MayListWindow(entry.windowClass))
      offered.push_back({.name = entry.name, .opens = entry.windowClass});
  return offered;
}

// Removes the & that marks the key letter in menu texts, as a list would show it as a character.
Entries Modules() {
  Entries all;
  for (const NamedEntry &module : TheLanguage().modules)
    all.push_back({.name = PStrRemoveChar(module.name, '&').str(), .number = module.number});
  return all;
}

// Only names are needed: the line number itself tells which queued report is meant, see
// ShowWaitingReport.
Entries WaitingReports() {
  Entries waiting;
  for (const std::string &name : QueuedJobNames()) waiting.push_back({.name = name});
  return waiting;
}

// Builds the list anew on each call. FillNavigator shows the names and SelectedEntry later picks
// by line number, so both calls must get the same entries in the same order. Whatever changes the
// choices must therefore fill the list again.
Entries EntriesOf(Window window) {
  switch (WindowClassOf(window)) {
  case ReportNavClass:
    return ChoicesOf(window).Custf == Show::favourites ? Favourites() : Offered(TheLanguage().reports, MayRunReport);
  case JobNavClass:
  case ExchangeNavClass: return JobsOf(ChoicesOf(window).NavKind);
  case DocumentNavClass: return Offered(TheLanguage().documents, MayRunDocument);
  case WindowNavClass: return Registers();
  case ModuleClass: return Modules();
  case JobListClass: return WaitingReports();
  default: return {};
  }
}

// The result points into listedFavourites and is valid only until the list of favourites is filled
// again.
const RepDefsBlock *SelectedFavourite(Window window) { // null for none
  const int line = ListBoxSelection(window);
  const bool isListed = ChoicesOf(window).Custf == Show::favourites && line >= 0 && line < std::ssize(listedFavourites);
  return isListed ? &listedFavourites[line] : nullptr;
}

// Returns a copy, which stays valid when the window closes or its list changes. No selection, or a
// line beyond the end of a list that has become shorter, gives no entry.
std::optional<JobEntry> SelectedEntry(Window window) {
  const Entries entries = EntriesOf(window);
  const int line = ListBoxSelection(window);
  if (line < 0 || line >= static_cast<int>(entries.size())) return {};
  return entries[line];
}

// ---- choices ------------------------------------------------------------------------------------------------------------

void EnableMedium(Window window, std::int16_t medium, bool enabled) {
  // Finds the radio button by the field it sets and the value it stands for, not by its position,
  // so the layout of the window can change. Without such a button nothing happens.
  const auto &controls = WindowDefinition(window).controls;
  for (int item = 0; item < static_cast<int>(controls.size()); item++)
    if (controls[item].kind == ControlKind::radioButton && controls[item].offset == offsetof(RsVc, Media) &&
        controls[item].value == medium)
      EnableItem(window, item, enabled);
}

// Depends on NavKind, so it must run again whenever that choice changes, as JobChoice does.
void EnableMediaOfJobs(Window window) {
  const int kind = ChoicesOf(window).NavKind;
  EnableMedium(window, Medium::textFile, kind != Jobs::maintenances);
  EnableMedium(window, textInMemory, kind == Jobs::exports);
}

// NavKind has two meanings: in the windows for reports and documents it holds a value of Do, in
// those for jobs a value of Jobs.
RsVc FirstChoices(int windowClass) {
  switch (windowClass) {
  case ReportNavClass: return {.Media = Medium::window, .NavKind = Do::run, .AskPrinter = 1, .Custf = Show::all};
  case DocumentNavClass: return {.Media = Medium::printer, .NavKind = Do::run};
  case ExchangeNavClass: return {.Media = Medium::textFile, .NavKind = Jobs::imports};
  default: return {.Media = Medium::textFile, .NavKind = Jobs::exports};
  }
}

// ---- running ------------------------------------------------------------------------------------------------------------

RcVc SpecificationFor(Window navigator, const JobEntry &entry) {
  const RsVc &choices = ChoicesOf(navigator);
  RcVc spec;
  spec.Media = choices.Media;
  const Run *report = WindowClassOf(navigator) == ReportNavClass ? reports.find(entry.number) : nullptr;
  // A report that can only be printed goes to the printer even if the user chose the screen or a
  // file. The queue stays, as it only postpones the run.
  if (report && report->onlyPrints && spec.Media != Medium::queue) spec.Media = Medium::printer;
  spec.AskPrinter = choices.AskPrinter;
  spec.Custf = choices.Custf;
  spec.rn = entry.number;
  spec.SelItem = -1;
  // critcl is the class of the window that asks for the selections. 0 means none, which
  // OpenSpecification and ShowWaitingReport test.
  spec.critcl = static_cast<std::int16_t>(SpecificationOf(entry));
  return spec;
}

// If no window could be opened, `complete` is not called. It runs after `spec` is in the window's
// record, so it can add to these values, and before the window is painted.
void ShowSpecification(int windowClass, const RcVc &spec, const std::function<void(Window)> &complete) {
  const Window window = OpenWindowOfClass(windowClass);
  if (!window) return;
  CloseEditor(window); // if the window was open before, drops the text that was being typed in it
  Shown<RcVc>(window) = spec;
  if (complete) complete(window);
  InvalidateWindow(window);
  FocusField(window, 1);
}

// Fills in the selection that is stored with a favourite report, such as a range of customers.
void TakeSelection(Window window, std::string_view selection) {
  const auto &fields = WindowDefinition(window).fields;
  const auto isSelection = [&](const FieldItem &field) {
    return field.type != ftDate && FieldRef{.offset = field.offset} != &RcVc::Period2Str;
  };
  // Takes the first field that is neither a date nor a period. If there is none, takes the first field of all.
  const auto found = std::ranges::find_if(fields, isSelection);
  // Field numbers start at 1: a match at index 2 is field 3.
  const int number = found == fields.end() ? 1 : static_cast<int>(found - fields.begin()) + 1;
  const auto place = InputPlaceAt(window, number);
  if (selection.empty() || !place) return;
  Str2Field(ValueAt(window, place->ref), place->type, place->length, selection);
  // The value was written straight into the record and not typed, so the window has to be told
  // that the field has changed.
  TellFieldStored(window, number, true);
}

void OpenSpecification(Window navigator, const JobEntry &entry) {
  const RcVc spec = SpecificationFor(navigator, entry);
  if (spec.critcl == 0) return;
  // Copies the text before the new window opens, as the favourite is only a pointer into
  // listedFavourites.
  const Str<60> selection = [&] {
    const RepDefsBlock *favourite = WindowClassOf(navigator) == ReportNavClass ? SelectedFavourite(navigator) : nullptr;
    return favourite ? favourite->RangeText : Str<60>();
  }();
  ShowSpecification(spec.critcl, spec, [&](Window window) {
    // The selection comes last, so that the window's initial values cannot replace that of the
    // favourite.
    TellInitSpecification(window);
    TakeSelection(window, selection);
  });
}

// An entry without a window shows the message, while one that the user may not open only beeps.
void OpenWindowOfEntry(const JobEntry &entry, int messageWithout) {
  if (entry.opens == 0) return ShowLangMessage(messageWithout);
  if (!MayListWindow(entry.opens)) return desktop->machine.beep();
  OpenWindowOfClass(entry.opens);
}

int NothingToOpen(Window window) {
  return WindowClassOf(window) == ReportNavClass ? msg::ReportHasNoWindow : msg::DocumentHasNoWindow;
}

void RunReportOrDocument(Window window, const JobEntry &entry) {
  switch (ChoicesOf(window).NavKind) {
  case Do::run: return OpenSpecification(window, entry);
  case Do::openWindow: return OpenWindowOfEntry(entry, NothingToOpen(window));
  case Do::pageSetup: return PageSetupDialog(entry.number, shell.ctrl);
  }
}

// Imports start without a specification window. Other jobs open theirs if they have one. Without
// one, an export starts at once, and a maintenance does nothing here.
void RunJob(Window window, const JobEntry &entry) {
  if (ChoicesOf(window).NavKind == Jobs::imports)
    StartImport(SpecificationFor(window, entry));
  else if (entry.specification != 0)
    OpenSpecification(window, entry);
  else if (ChoicesOf(window).NavKind == Jobs::exports)
    StartExport(SpecificationFor(window, entry));
}

// The caller has already read the module's number from the list, so the window can close before
// the switch.
void ChooseModule(Window window, int module) {
  if (IsSmallEdition()) return;
  CloseWindowSlot(window);
  SelectModule(module);
}

// Shows the settings that the user chose for a queued report. They cannot be changed: with OKmode set, the OK button
// does nothing.
void ShowWaitingReport(int job) {
  // Null if no report waits at this place, for example because the queue has become shorter since
  // the list was filled.
  const RcVc *waiting = QueuedJob(job);
  if (!waiting) return;
  if (waiting->critcl == 0) return desktop->machine.beep();
  // A copy, so that OKmode is not set in the waiting report itself.
  RcVc spec = *waiting;
  spec.OKmode = 1;
  ShowSpecification(spec.critcl, spec, nullptr);
}

} // namespace

// ---- the window ---------------------------------------------------------------------------------------------------------

bool IsNavigator(Window window) {
  // A new class of navigator also needs a case in EntriesOf, for its lines, and in
  // RunNavigatorEntry, for what a choice does.
  switch (WindowClassOf(window)) {
  case ReportNavClass:
  case JobNavClass:
  case ExchangeNavClass:
  case DocumentNavClass:
  case JobListClass:
  case WindowNavClass:
  case ModuleClass: return true;
  default: return false;
  }
}

// The first choices must be set before the rest, as EnableMediaOfJobs and FillNavigator read them.
// A window without a record, such as the job list, skips this step.
void OpenNavigator(Window window) {
  if (WindowRecordBuffer(window)) Shown<RsVc>(window) = FirstChoices(WindowClassOf(window));
  if (WindowClassOf(window) == JobNavClass || WindowClassOf(window) == ExchangeNavClass) EnableMediaOfJobs(window);
  if (IsSmallEdition()) EnableMedium(window, Medium::queue, false); // the small edition has no job list
  FillNavigator(window);
}

// Renews the copy of the favourites before EntriesOf reads it. Selects the first line, so a caller
// that wants to keep another selection must restore it.
void FillNavigator(Window window) {
  if (!WindowHasListBox(window)) return;
  if (WindowClassOf(window) == ReportNavClass && ChoicesOf(window).Custf == Show::favourites) ListFavourites();
  std::vector<std::string> names;
  for (const JobEntry &entry : EntriesOf(window)) names.push_back(entry.name);
  desktop->windows.setLines(WindowAt(window).listBox, names);
  if (!names.empty()) desktop->windows.selectLine(WindowAt(window).listBox, 0);
}

void ShowQueuedReports() {
  const Window window = FindWindowOfClass(JobListClass);
  if (!window) return;
  const int line = ListBoxSelection(window); // the same report stays selected, as new ones are added at the end
  FillNavigator(window);
  if (line > 0) desktop->windows.selectLine(WindowAt(window).listBox, line);
}

void RunNavigatorEntry(Window window) {
  const auto entry = SelectedEntry(window);
  if (!entry) return;
  switch (WindowClassOf(window)) {
  case ReportNavClass:
  case DocumentNavClass: return RunReportOrDocument(window, *entry);
  case JobNavClass:
  case ExchangeNavClass: return RunJob(window, *entry);
  case WindowNavClass: return void(OpenWindowOfClass(entry->opens));
  case ModuleClass: return ChooseModule(window, entry->number);
  // Passes the line and not the entry, as entries of the job list hold only a name.
  case JobListClass: return ShowWaitingReport(ListBoxSelection(window));
  }
}

// ---- favourites ---------------------------------------------------------------------------------------------------------

namespace {

// A copy that callers can change and then store as a whole.
std::vector<RepDefsBlock> StoredFavourites() {
  const auto stored = SettingsRows<RepDefsBlock>();
  return {stored.begin(), stored.end()};
}
// Replaces all stored favourites by these rows. The handle is made here and must be disposed of
// here after storing.
void StoreFavourites(const std::vector<RepDefsBlock> &all) {
  Handle rows = M4HandleFrom(all.data(), static_cast<std::int32_t>(all.size() * sizeof(RepDefsBlock)));
  StoreBlockHandle(RepDefsBlock::number, rows);
  M4DisposeHandle(rows);
}

} // namespace

void AddFavourite(Window window) {
  const RepDefVc &typed = Shown<RepDefVc>(window);
  std::vector<RepDefsBlock> favourites = StoredFavourites();
  // `typed` refers to the record of the window, so it has to be read before CloseWindowSlot.
  favourites.push_back({.RepNr = typed.RepNr, .Name = typed.Name, .RangeText = typed.RangeText});
  StoreFavourites(favourites);
  CloseWindowSlot(window);
  const Window navigator = FindWindowOfClass(ReportNavClass);
  if (!navigator) return;
  // Switches an open report list to the favourites, so that the new one is visible. This must come
  // before FillNavigator, which reads Custf; the repaint then updates the radio button.
  Shown<RsVc>(navigator).Custf = Show::favourites;
  FillNavigator(navigator);
  InvalidateWindowRecord(navigator);
}

// Looks for the favourite by its contents, not by its line: the list leaves out reports the user
// may not run, and other users may have changed the stored rows. Of several equal rows only the
// first is removed.
void RemoveFavourite(Window window) {
  const RepDefsBlock *selected = SelectedFavourite(window);
  if (!selected) return;
  std::vector<RepDefsBlock> favourites = StoredFavourites();
  const auto isSelected = [&](const RepDefsBlock &other) {
    return other.RepNr == selected->RepNr && other.Name == selected->Name && other.RangeText == selected->RangeText;
  };
  if (const auto found = std::ranges::find_if(favourites, isSelected); found != favourites.end()) {
    favourites.erase(found);
    StoreFavourites(favourites);
  }
  // Also needed if the favourite was already gone, so that its line disappears. `selected` is
  // invalid from here on.
  FillNavigator(window);
}

// ---- rules of the navigators ----------------------------------------------------------------------------------------

namespace {

// Only Custf changes what is listed. The other choices are read when an entry is run.
void ReportChoice(Window window, RsVc &, FieldRef choice, bool changed) {
  if (choice == &RsVc::Custf && changed) FillNavigator(window);
}

void JobChoice(Window window, RsVc &, FieldRef choice, bool changed) {
  if (!changed || !(choice == &RsVc::NavKind)) return;
  FillNavigator(window);
  EnableMediaOfJobs(window);
}

// Acts on the selected entry whatever the radio buttons say, so the user can open its window or
// page setup without changing NavKind.
void ReportItem(Window window, RsVc &, int item) {
  constexpr int openWindow = 1, pageSetup = 2;
  const auto entry = SelectedEntry(window);
  if (!entry) return;
  if (item == openWindow) OpenWindowOfEntry(*entry, NothingToOpen(window));
  if (item == pageSetup) PageSetupDialog(entry->number, shell.ctrl);
}

// Hands over to the general commands for printing and deleting, so menu item and command do the
// same.
void JobListItem(Window window, WithoutRecord &, int item) {
  constexpr int runAll = 1, remove = 2;
  if (item == runAll) PrintCommand(window);
  if (item == remove) DeleteCommand(window);
}

} // namespace

std::span<const WindowRules> NavigatorWindowRules() {
  // Static, because the returned span only refers to the array. WindowNavClass and ModuleClass
  // have no entry, as they have no rules here.
  static const WindowRules rules[] = {
      WindowRulesFor<RsVc>{.windowClass = ReportNavClass, .buttonPressed = ReportChoice, .menuItem = ReportItem},
      WindowRulesFor<RsVc>{.windowClass = DocumentNavClass, .menuItem = ReportItem},
      WindowRulesFor<RsVc>{.windowClass = JobNavClass, .buttonPressed = JobChoice},
      WindowRulesFor<RsVc>{.windowClass = ExchangeNavClass, .buttonPressed = JobChoice},
      WindowRulesFor<WithoutRecord>{.windowClass = JobListClass, .menuItem = JobListItem},
  };
  return rules;
}
