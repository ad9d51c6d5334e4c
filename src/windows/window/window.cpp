#include "windows/window/windowrecord.h"

#include "classes/documents.h"
#include "classes/frame.h"
#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/records/records.h"
#include "database/records/session.h"
#include "messages/Program.h"
#include "output/reportwindow.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/records/fields.h"
#include "windows/window/contents.h"
#include "windows/window/controls.h"
#include "windows/window/kinds.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"
#include "windows/window/positions.h"
#include "windows/window/titles.h"

#include <algorithm>
#include <array>
#include <cstring>

Shell shell;
bool IsIdle() { return requestsUnderWay == 0 && !ServingClient(); }

// ---- the table ------------------------------------------------------------------------------------------------------

namespace {

// The open windows, by number. Never deleted: at the end of the program, the Handles in the table may be freed already.
auto &table = *new std::array<WindowRecord, LastWindow + 1>;
auto &closedRecords = *new std::vector<ShownRecord>;

Window FindWindow(auto matches) {
  for (Window window = 1; window <= LastWindow; window++)
    if (IsWindowOpen(window) && matches(table[window])) return window;
  return 0;
}

bool IsClassOpen(int windowClass) { return FindWindowOfClass(windowClass) != 0; }

} // namespace

WindowRecord &WindowAt(Window window) {
  if (window > 0 && window <= LastWindow) return table[window];
  return table[0] = {}; // for a window that does not exist
}

bool IsWindowOpen(Window window) { return window > 0 && window <= LastWindow && table[window].shown != 0; }
Window WindowOfHandle(desk::WindowId shown) {
  return shown == 0 ? 0 : FindWindow([&](const WindowRecord &record) { return record.shown == shown; });
}
Window FindWindowOfClass(int windowClass) {
  return FindWindow([&](const WindowRecord &record) { return record.windowClass == windowClass; });
}
bool WindowClassDefined(int windowClass) { return GetWindowDef(windowClass).defined(); }

desk::WindowId WindowOnDesktop(int window) { return IsWindowOpen(window) ? table[window].shown : 0; }

// ---- records --------------------------------------------------------------------------------------------------------

ShownRecord::ShownRecord(int size, int rowsOffset)
    : data_(size > 0 ? std::make_unique<std::byte[]>(size) : nullptr), size_(std::max(size, 0)),
      rowsOffset_(rowsOffset >= 0 && rowsOffset + int(sizeof(Handle)) <= size ? rowsOffset : -1) {}

ShownRecord::~ShownRecord() {
  if (Handle *handle = rows()) M4DisposeHandle(*handle);
}

Handle *ShownRecord::rows() const {
  return data_ && rowsOffset_ >= 0 ? reinterpret_cast<Handle *>(data_.get() + rowsOffset_) : nullptr;
}

std::string ShownRecord::image() const {
  std::string image(reinterpret_cast<const char *>(data()), size());
  const Handle *handle = rows();
  if (!handle) return image;
  image.erase(reinterpret_cast<const std::byte *>(handle) - data(), sizeof(Handle));
  return image.append(static_cast<const char *>(M4HandleData(*handle)), M4GetHandleSize(*handle));
}

void ShownRecord::swap(ShownRecord &other) {
  std::swap(data_, other.data_);
  std::swap(size_, other.size_);
  std::swap(rowsOffset_, other.rowsOffset_);
}

void FreeClosedRecords() { closedRecords.clear(); }

int RowsFieldOffset(int windowClass) {
  const WindowDesc &definition = GetWindowDef(windowClass);
  if (definition.type == wtBlockRows) return 0;
  return definition.record > 0 ? DescribeRecord(definition.record).handleOffset : -1;
}

void *RecordOfSize(Window window, std::size_t size, bool loaded) {
  const WindowRecord &record = WindowAt(window);
  const ShownRecord &shown = loaded ? record.loaded : record.record;
  if (shown.size() >= static_cast<int>(size)) return shown.data();
  if (record.shown) M4Log(0, "A rule expects another record in the window " + WindowDefinition(window).name);
  static std::vector<std::byte> nobodys;
  nobodys.assign(std::max(size, nobodys.size()), {});
  return nobodys.data();
}

std::any &AnyNotesOf(Window window) { return WindowAt(window).notes; }

Handle &WindowRowsHandle(Window window) {
  if (Handle *rows = WindowAt(window).record.rows()) return *rows;
  static Handle nobodys;
  M4DisposeHandle(nobodys);
  return nobodys;
}

// ---- opening and closing --------------------------------------------------------------------------------------------

namespace {

struct Look {
  int icon = 20;
  bool whiteGround = false;
  desk::WindowKind kind = desk::WindowKind::child;
};

Look LookOf(const WindowDesc &definition) {
  switch (definition.windowClass) {
  case ReportClass:
  case FormClass: return {19, true};
  case ReportNavClass: return {14};
  case JobNavClass: return {17};
  case DocumentNavClass: return {15};
  case WindowNavClass: return {18};
  case LoginClass:
  case AboutClass: return {.kind = desk::WindowKind::fixedChild};
  }
  if (definition.type == wtList) return {16};
  return {};
}

// Centres a window within the program's main window. It is a little higher than the exact middle.
Rect InTheMiddle(const Rect &place) {
  const desk::Box area = desktop->windows.client(desk::frame);
  const int left = std::max((area.width() - place.width()) / 2, 0);
  const int top = std::max((area.height() - place.height()) / 3, 0) + desk::childAreaTop;
  return InitRect(left, top, left + place.width(), top + place.height());
}

// The position of the progress window: below the status window of an export or import, so that the user sees both.
Rect BelowStatus(const Rect &place) {
  constexpr int title = 32;
  const Window status = FindWindowOfClass(ImpWClass);
  if (!status) return place;
  const desk::Box shown = desktop->windows.place(WindowAt(status).shown);
  const int top = shown.bottom + title;
  return InitRect(shown.left, top, shown.left + place.width(), top + place.height());
}

WindowPosition PositionFor(const WindowDesc &definition) {
  const WindowPosition proposed{.place = FirstPlace(definition)};
  if (definition.windowClass == ProgressClass) return {.place = BelowStatus(proposed.place)};
  if (LookOf(definition).kind == desk::WindowKind::fixedChild) return {.place = InTheMiddle(definition.place)};
  // The saved position was read before the report began: now the server is busy with the report, and would not answer.
  if (definition.windowClass == ReportClass) return TakeReportPosition(proposed);
  return RestoreWindowPosition(definition.windowClass, proposed);
}

void OpenOnDesktop(Window window, const WindowDesc &definition, const Rect &place) {
  WindowRecord &record = WindowAt(window);
  const Look look = LookOf(definition);
  desk::WindowWish wish{.kind = look.kind,
                        .place = BoxOf(place),
                        .icon = look.icon,
                        .whiteGround = look.whiteGround,
                        .sizable = definition.resizable,
                        .least = {definition.limits.left, definition.limits.top}};
  if (IsPopup(definition)) {
    wish.kind = desk::WindowKind::popup;
    wish.owner = WindowOnDesktop(shell.current);
    record.owner = shell.current;
  }
  record.shown = desktop->windows.open(wish);
  if (!IsPopup(definition)) shell.current = window;
}

void CloseOwnedWindows(Window window) {
  for (Window owned = 1; owned <= LastWindow; owned++)
    if (WindowAt(owned).owner == window && WindowTypeOf(owned) != wtBar) CloseWindowSlot(owned);
}

void ReleaseLock(Window window) {
  if (WindowRecordState(window) != RecordState::edit) return;
  if (HasSettings(window))
    UnlockRegister(WindowDefinition(window).block);
  else if (StoredIn(window))
    UnlockRecord(StoredIn(window), WindowRecordId(window));
}

} // namespace

Window CreateWindowOfClass(int windowClass) {
  const auto free = std::find_if(table.begin() + 1, table.end(), [](const WindowRecord &each) { return !each.shown; });
  if (!WindowClassDefined(windowClass)) return 0;
  const WindowDesc &definition = GetWindowDef(windowClass);
  if (free == table.end()) {
    // The program opens bars (wtBar) by itself, so the user gets no message if that fails.
    if (definition.type != wtBar) ShowLangMessage(msg::TooManyWindows);
    return 0;
  }
  const Window window = static_cast<Window>(free - table.begin());
  if (!IsClassOpen(windowClass)) MakeClassMenu(windowClass);

  const WindowPosition position = PositionFor(definition);
  WindowRecord &record = *free = {};
  record.windowClass = windowClass;
  record.record = ShownRecord(definition.recordSize, RowsFieldOffset(windowClass));
  record.loaded = ShownRecord(definition.recordSize, RowsFieldOffset(windowClass));
  if (definition.type == wtList || definition.type == wtPick) record.state = RecordState::list;
  record.startKey = position.startKey;
  record.sortOrder = position.sortOrder;
  record.tab = position.tab;
  record.pages.resize(std::max<std::size_t>(definition.pages.size(), 1));
  record.pages[0].shown = true;
  record.controls.resize(definition.controls.size());

  OpenOnDesktop(window, definition, position.place);
  if (definition.listBox.bottom != 0) {
    record.listBox = desktop->windows.addList(record.shown, BoxOf(ListBoxRect(window)), ScreenFont());
    desktop->windows.focus(record.listBox);
  }
  if (PageCount(window) > 0) ShowPage(window, position.page < PageCount(window) ? position.page : 1, false);
  CreateItemControls(window, true);
  TellContents(ContentsOf(window).resized, window);
  SetWindowTitleFromState(window);
  shell.commandsChanged = true;
  return window;
}

void CloseWindowSlot(Window window) {
  if (!IsWindowOpen(window)) return;
  CloseOwnedWindows(window);
  ReleaseLock(window);
  ForgetReport(window);

  WindowRecord &record = WindowAt(window);
  if (M4GetPort() == window) M4SetPort(0);
  desktop->windows.close(record.shown);
  closedRecords.push_back(std::move(record.record));
  closedRecords.push_back(std::move(record.loaded));
  const int windowClass = record.windowClass;
  record = {};
  if (!IsClassOpen(windowClass)) ForgetClassMenu(windowClass);
  if (shell.current == window) shell.current = WindowOfHandle(desktop->windows.current());
  shell.commandsChanged = true;
}

// ---- what it shows --------------------------------------------------------------------------------------------------

int WindowClassOf(Window window) { return WindowAt(window).windowClass; }
const WindowDesc &WindowDefinition(Window window) {
  static const WindowDesc none;
  return IsWindowOpen(window) ? GetWindowDef(WindowClassOf(window)) : none;
}
WindowType WindowTypeOf(Window window) { return WindowDefinition(window).type; }
Register WindowRegister(Window window) { return WindowDefinition(window).record; }
RecordState WindowRecordState(Window window) { return WindowAt(window).state; }
Recid WindowRecordId(Window window) { return WindowAt(window).recordId; }
Window WindowOwner(Window window) { return WindowAt(window).owner; }
int WindowFocusField(Window window) { return WindowAt(window).focusField; }
int WindowCurrentRow(Window window) { return WindowAt(window).currentRow; }
void *WindowRecordBuffer(Window window) { return WindowAt(window).record.data(); }
const void *WindowOriginalRecord(Window window) { return WindowAt(window).loaded.data(); }

int SavedMatrixRowCount(Window window) {
  const auto &matrices = WindowDefinition(window).matrices;
  const int rowSize = matrices.empty() ? 0 : matrices[0].rowSize;
  return rowSize < 1 ? 0 : WindowAt(window).rowsSizeAsLoaded / rowSize;
}

ControlState &ControlAt(Window window, int item) {
  auto &controls = WindowAt(window).controls;
  if (item >= 0 && item < static_cast<int>(controls.size())) return controls[item];
  static ControlState nobodys;
  return nobodys = {};
}

// ---- the window itself ----------------------------------------------------------------------------------------------

void InvalidateWindow(Window window) {
  if (IsWindowOpen(window)) return desktop->windows.askRepaint(WindowOnDesktop(window));
  if (window == 0)
    for (Window each = 1; each <= LastWindow; each++)
      if (IsWindowOpen(each)) InvalidateWindow(each);
}

bool IsWindowIconic(Window window) {
  return IsWindowOpen(window) && desktop->windows.state(WindowOnDesktop(window)) == desk::WindowState::minimised;
}

void RestoreWindow(Window window) {
  if (IsWindowOpen(window)) desktop->windows.setState(WindowOnDesktop(window), desk::WindowState::normal);
}

void BringWindowForward(Window window) {
  if (!IsWindowOpen(window)) return;
  if (IsWindowIconic(window)) RestoreWindow(window);
  desktop->windows.raise(WindowOnDesktop(window));
  shell.current = WindowOfHandle(desktop->windows.current());
  if (WindowTypeOf(window) == wtForm) InvalidateWindowRecord(window);
}

static void ResetScrollPositions(Window window) {
  if (WindowTypeOf(window) != wtRecord) return;
  for (ControlState &control : WindowAt(window).controls)
    if (control.control) control.first = control.least;
  InvalidateWindowRecord(window);
}

void RefreshRecordWindow(Window window) {
  if (WindowTypeOf(window) == wtForm) {
    TellContents(ContentsOf(window).deselect, window);
    SetWindowTitleFromState(window);
    InvalidateWindowRecord(window);
  }
  ResetScrollPositions(window);
  const Handle *rows = WindowAt(window).record.rows();
  WindowAt(window).rowsSizeAsLoaded = rows ? M4GetHandleSize(*rows) : 0;
}
