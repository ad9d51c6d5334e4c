/*
 * Simulates menus, dialogs and printing in memory, so that a test can play the user. Each dialog
 * that returns a choice first records what it was asked and then takes the next prepared answer
 * from the front of a queue. Menus live in one vector and are looked up by number. A print job
 * writes its pages and flags into a record that it shares with the list of jobs, where they can be
 * read after the job is gone.
 */
#include "desk/screenless/dialogs.h"

#include "desk/screenless/unexpected.h"

#include <algorithm>

namespace desk {
namespace {

// Uses up one answer per call, in the order in which they were queued. The value is moved out
// first because pop_front destroys the element.
template <class T> T Take(std::deque<T> &list, const std::string &unexpected) {
  if (list.empty()) throw UnexpectedInTest(unexpected);
  T first = std::move(list.front());
  list.pop_front();
  return first;
}

void Put(std::set<int> &set, int number, bool in) {
  if (in)
    set.insert(number);
  else
    set.erase(number);
}

// Removes every "&", not just the first: "&File" becomes "File" and "R&&D" becomes "RD". It works
// on a copy, so the menu keeps its mark.
std::string WithoutMark(std::string label) {
  std::erase(label, '&');
  return label;
}

// Copies the printer's settings when it starts, so changing them later affects only new jobs.
class ScreenlessJob : public PrintJob {
public:
  ScreenlessJob(std::shared_ptr<ScreenlessPrint> print, const ScreenlessPrinters &printers)
      : print_(std::move(print)), dotsX_(printers.dotsPerInchX), dotsY_(printers.dotsPerInchY), full_(printers.full),
        isFile_(printers.toFile), printable_(printers.printable), before_(printable_.x, printable_.y, false) {}
  // The record counts as ended when the job object is destroyed, whether finish succeeded or was
  // called at all.
  ~ScreenlessJob() override { print_->ended = true; }
  bool finish() override { return !full_; }

  int dotsPerInchX() override { return dotsX_; }
  int dotsPerInchY() override { return dotsY_; }
  Point printable() override { return printable_; }
  void beginPage() override {
    if (open_) throw UnexpectedInTest("a printed page was begun before the last one ended");
    // Each page is allocated on its own, so a reference from page() stays valid when the vector
    // grows.
    print_->pages.push_back(std::make_unique<ScreenlessSurface>(printable_.x, printable_.y, false));
    open_ = true;
  }
  void endPage() override {
    if (!open_) throw UnexpectedInTest("a printed page was ended that had not begun");
    open_ = false;
  }
  void cancel() override { print_->cancelled = true; }
  // Between two pages this is before_ again, so what is drawn there appears on no recorded page.
  Surface &page() override { return open_ ? *print_->pages.back() : before_; }
  bool isFile() override { return isFile_; }
  std::optional<PageSetup> answer() override { return print_->asked ? std::optional(print_->setup) : std::nullopt; }

private:
  std::shared_ptr<ScreenlessPrint> print_;
  int dotsX_, dotsY_;
  bool full_, isFile_;
  // Must stay declared before before_, whose size is taken from it during construction.
  Point printable_;
  ScreenlessSurface before_; // for measuring texts while the print job has no page yet
  bool open_ = false;
};

} // namespace

// ---- menus ---------------------------------------------------------------------------------------------------------

std::vector<ScreenlessMenu>::iterator ScreenlessMenus::find(MenuId id) {
  return std::find_if(all.begin(), all.end(), [&](const ScreenlessMenu &menu) { return menu.id == id; });
}

// An unknown number yields the spare menu nowhere_, so a change to a removed menu does not touch
// those in the bar.
ScreenlessMenu &ScreenlessMenus::at(MenuId id) {
  const auto found = find(id);
  return found == all.end() ? nowhere_ : *found;
}

// Expects the title without "&". The pointer leads into the vector, so do not keep it across add
// or remove.
ScreenlessMenu *ScreenlessMenus::titled(Bytes title) {
  for (ScreenlessMenu &menu : all)
    if (WithoutMark(menu.title) == title) return &menu;
  return nullptr;
}

// The first match in bar order wins. A hidden or disabled menu is skipped with all its lines.
int ScreenlessMenus::commandOf(Bytes label) {
  for (const ScreenlessMenu &menu : all)
    for (const MenuLine &line : menu.lines)
      if (menu.inBar && menu.enabled && !menu.disabled.contains(line.command) && WithoutMark(line.label) == label)
        return line.command;
  return 0;
}

MenuId ScreenlessMenus::add(Bytes title, MenuId before) {
  // If no menu has the number `before`, find returns the end and the new menu comes last. Numbers
  // start at 1 and are not reused after remove.
  all.insert(find(before), {.id = ++last_, .title = std::string(title), .lines = {}});
  return last_;
}

void ScreenlessMenus::remove(MenuId id) {
  std::erase_if(all, [&](const ScreenlessMenu &menu) { return menu.id == id; });
}

void ScreenlessMenus::fill(MenuId id, const std::vector<MenuLine> &lines) {
  at(id).lines = lines;
  // New lines start enabled and unticked, so earlier states must be set again after each fill.
  at(id).disabled = at(id).checked = {};
}

// The set holds the disabled commands, hence the negation: enabling command 5 erases 5 from it.
void ScreenlessMenus::enableCommand(MenuId id, int command, bool on) { Put(at(id).disabled, command, !on); }
void ScreenlessMenus::checkCommand(MenuId id, int command, bool on) { Put(at(id).checked, command, on); }

// ---- dialogs -------------------------------------------------------------------------------------------------------

Answer SimulatedDialogs::ask(Bytes question, Answer proposal) {
  // Recorded before Take, so the question can be read even if Take throws.
  questions.emplace_back(question);
  proposedAnswer = proposal;
  return Take(answers, "unexpected question: " + std::string(question));
}

std::optional<std::string> SimulatedDialogs::openFile(const std::vector<FileFilter> &shown, int chosen,
                                                      Bytes extension) {
  filters = shown, chosenFilter = chosen, proposed = extension;
  return Take(files, "unexpected dialog to open a file");
}

// Takes from the same queue as openFile, so a test must queue the names in the order in which both
// dialogs open.
std::optional<std::string> SimulatedDialogs::saveFile(const std::vector<FileFilter> &shown, int chosen, Bytes name) {
  filters = shown, chosenFilter = chosen, proposed = name;
  return Take(files, "unexpected dialog to save a file");
}

// An empty queue throws, but a queued empty optional means cancelled: the result is false and
// `setup` stays as it was.
bool SimulatedDialogs::pageSetup(PageSetup &setup) {
  const auto chosen = Take(setups, "unexpected dialog for the page setup");
  if (chosen) setup.data = *chosen;
  return chosen.has_value();
}

// ---- paper ---------------------------------------------------------------------------------------------------------

std::unique_ptr<PrintJob> ScreenlessPrinters::start(Bytes title, const PageSetup &setup, bool ask, Margins) {
  // A cancelled start leaves no entry in jobs.
  if (cancel) return nullptr;
  jobs.push_back(std::make_shared<ScreenlessPrint>());
  jobs.back()->title = title, jobs.back()->setup = setup, jobs.back()->asked = ask;
  return std::make_unique<ScreenlessJob>(jobs.back(), *this);
}

} // namespace desk
