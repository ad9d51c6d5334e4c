/*
 * Stores and restores how windows open, in one record for each user and window class. A restored
 * place passes through the size limits of the definition, is moved into the main window and then
 * aside if an open window has the same corner. A reset stores the defaults in the same record. The
 * next report window goes another way: its position waits in `reportPosition`, so it must be put
 * there before the window opens.
 */
#include "windows/window/positions.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/records/database.h"
#include "registers/WRVc.h"
#include "windows/frame/shell.h"
#include "windows/window/kinds.h"
#include "windows/window/pages.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

// Set by ReadReportPosition and KeepReportPlace, emptied by TakeReportPosition and
// ForgetReportPlace. One value therefore serves one report window at most.
std::optional<WindowPosition> reportPosition;

Record<WRVc> SavedPosition(int windowClass) {
  return Find<WRVc>(Str<5>(CurrentUserCode()), Str<40>(FindClassName(windowClass)));
}

// The saved width or height, within the limits of the window's definition.
int WithinLimits(int size, int least, int largest) {
  // A largest size of 0 means that there is no upper limit. The least size is applied last, so it
  // wins if the two conflict.
  if (largest > 0) size = std::min(size, largest);
  return std::max(size, least);
}

// The corner comes from the saved record. The size does so only if the window is resizable;
// otherwise it is that of `given`.
Rect PlaceFrom(const WRVc &saved, const WindowDesc &definition, const Rect &given) {
  int width = given.width(), height = given.height();
  if (definition.resizable) {
    // `limits` is not an area: left and right are the least and largest width, top and bottom the
    // least and largest height. With 300 and 800, a saved width of 900 becomes 800.
    const Rect &limits = definition.limits;
    width = WithinLimits(saved.rtright - saved.rtleft, limits.left, limits.right);
    height = WithinLimits(saved.rtbottom - saved.rttop, limits.top, limits.bottom);
  }
  return InitRect(saved.rtleft, saved.rttop, saved.rtleft + width, saved.rttop + height);
}

Rect Moved(const Rect &place, int left, int top) {
  return InitRect(left, top, left + place.width(), top + place.height());
}

// Moves the window so that it is inside the program's main window, which may have been larger when the position was
// saved.
Rect WithinFrame(const Rect &place) {
  constexpr int border = 8, title = 32; // pixels for border and title, at most
  const desk::Box area = desktop->windows.client(desk::frame);
  // In an area 1000 pixels wide, a window of width 300 saved at 800 moves to 1000 - 300 - 8 = 692.
  // The limit 0 is applied last, so a window that is too large keeps its upper left corner in
  // view.
  const int left = std::min<int>(place.left, area.width() - place.width() - border);
  // Counted from childAreaTop, which is added again in the result.
  const int top = std::min(place.top - desk::childAreaTop, area.height() - place.height() - title);
  return Moved(place, std::max(left, 0), std::max(top, 0) + desk::childAreaTop);
}

// Compares only the upper left corners, so a window of another size at the same corner counts too.
bool IsTaken(const Rect &place) {
  for (Window window = 1; window <= LastWindow; window++)
    if (IsWindowOpen(window))
      if (const desk::Box other = desktop->windows.place(WindowAt(window).shown);
          other.left == place.left && other.top == place.top)
        return true;
  return false;
}

// Moves the window a little if it would cover another window exactly: the user could think that the other one was
// closed.
Rect BesideOthers(const Rect &wanted) {
  constexpr int step = 26, most = 12;
  Rect place = WithinFrame(wanted);
  // The number of steps is limited because WithinFrame can push the place back to the same lower
  // right corner each time. If that corner is taken, the loop would otherwise never end.
  for (int steps = 0; steps < most && IsTaken(place); steps++)
    place = WithinFrame(Moved(place, place.left + step, place.top + step));
  return place;
}

void SavePosition(Window window, const WindowPosition &position) {
  if (!DatabaseIsOpen() || !IsWindowOpen(window)) return;
  auto saved = SavedPosition(WindowClassOf(window));
  // These are the fields that SavedPosition searches by. Without them, the new record would not be
  // found the next time.
  if (!saved) {
    saved->Sign = Str<5>(CurrentUserCode());
    saved->WClassName = FindClassName(WindowClassOf(window));
  }
  saved->vis = 1;
  saved->rtleft = position.place.left;
  saved->rttop = position.place.top;
  saved->rtright = position.place.right;
  saved->rtbottom = position.place.bottom;
  saved->startKey = static_cast<std::int16_t>(position.startKey);
  saved->sortorder = static_cast<std::int16_t>(position.sortOrder);
  // `firsttile` holds the page and `firstflip` the tab. RestoreWindowPosition reads them in the
  // same way.
  saved->firsttile = static_cast<std::int16_t>(position.page);
  saved->firstflip = static_cast<std::int16_t>(position.tab);
  saved ? UpdateRecord(saved) : InsertRecord(saved);
}

void SaveOneWindowPosition(Window window) {
  const WindowRecord &record = WindowAt(window);
  SavePosition(window, {RectOf(desktop->windows.place(record.shown)), record.startKey, record.sortOrder, record.page,
                        record.tab});
}

void ResetWindowPosition(Window window) {
  WindowRecord &record = WindowAt(window);
  record.startKey = record.sortOrder = 0;
  record.tab = 1;
  InvalidateWindow(window);
  SelectPage(window, 1);
  // What is not named here has its default: start key and sort order 0, page and tab 1. This is
  // stored even if SelectPage has kept the old page because the field being edited could not be
  // committed.
  SavePosition(window, {.place = FirstPlace(WindowDefinition(window))});
}

// Calls `work` for the window itself, pop-up or not, then for the pop-ups that it owns directly.
// Pop-ups of those pop-ups are not reached.
void ForItsPopups(Window window, void (*work)(Window)) {
  if (!IsWindowOpen(window)) return;
  work(window);
  for (Window other = 1; other <= LastWindow; other++)
    if (other != window && WindowOwner(other) == window && WindowTypeOf(other) != wtBar &&
        IsPopup(WindowDefinition(other)))
      work(other);
}

} // namespace

// A pop-up opens at the lower right, as the user goes on typing in the window that it belongs to.
Rect FirstPlace(const WindowDesc &definition) {
  constexpr int room = 32; // pixels for the pop-up's title and border
  const Rect &place = definition.place;
  if (!IsPopup(definition)) return place;
  const desk::Box area = desktop->windows.client(desk::frame);
  // In an area 1000 pixels wide, a pop-up of width 300 starts at 1000 - 300 - 32 = 668. One that
  // is too wide starts at 0.
  const int left = std::max(area.width() - place.width() - room, 0);
  const int top = std::max(area.height() - place.height() - room, 0) + desk::childAreaTop;
  return InitRect(left, top, left + place.width(), top + place.height());
}

WindowPosition RestoreWindowPosition(int windowClass, const WindowPosition &given) {
  // Saved positions are records, and a client cannot read records before the login.
  if (!DatabaseIsOpen() || (IsClient() && !shell.loggedIn)) return given;
  const auto saved = SavedPosition(windowClass);
  // Takes only the place from `given`; sort order, page and tab get their defaults.
  if (!saved) return {.place = BesideOthers(given.place)};
  // A stored page or tab of 0 is read as 1.
  return {.place = BesideOthers(PlaceFrom(*saved, GetWindowDef(windowClass), given.place)),
          .startKey = saved->startKey,
          .sortOrder = saved->sortorder,
          .page = saved->firsttile ? saved->firsttile : 1,
          .tab = saved->firstflip ? saved->firstflip : 1};
}

void ReadReportPosition() {
  // A position that is already waiting stays, so the saved one does not replace a place set by
  // KeepReportPlace.
  if (!reportPosition) reportPosition = RestoreWindowPosition(ReportClass, {.place = GetWindowDef(ReportClass).place});
}
WindowPosition TakeReportPosition(const WindowPosition &given) {
  return std::exchange(reportPosition, {}).value_or(given);
}
void KeepReportPlace(Window window) {
  reportPosition = {.place = RectOf(desktop->windows.place(WindowOnDesktop(window)))};
}
// If there is still a value, no report window has taken it.
bool ForgetReportPlace() { return std::exchange(reportPosition, {}).has_value(); }

void SaveWindowPositions(Window window) { ForItsPopups(window, SaveOneWindowPosition); }
void ResetWindowPositions(Window window) { ForItsPopups(window, ResetWindowPosition); }
