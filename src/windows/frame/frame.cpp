#include "windows/frame/frame.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/network/client.h"
#include "database/network/sessions.h"
#include "database/network/transport.h"
#include "database/records/blocks.h"
#include "database/records/database.h"
#include "texts/Sharing.h"
#include "windows/frame/bars.h"
#include "windows/frame/commands.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/serverstatus.h"
#include "windows/frame/shell.h"
#include "windows/frame/startup.h"
#include "windows/jobs/jobs.h"
#include "windows/lists/lists.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/typing.h"
#include "windows/window/clicks.h"
#include "windows/window/contents.h"
#include "windows/window/keys.h"
#include "windows/window/kinds.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"
#include "windows/window/painting.h"
#include "windows/window/scrolling.h"
#include "windows/window/windowrecord.h"

namespace {

bool IsBusy() { return IsWorkUnderWay() || !IsIdle(); }
bool IsBar(desk::WindowId window) { return window == desk::upperBar || window == desk::lowerBar; }

// ---- what happened to a window ----------------------------------------------------------------------------------------

void Handle(const desk::Resized &event) {
  const Window window = WindowOfHandle(event.window);
  shell.commandsChanged = true;
  if (!window) return;
  if (IsList(window)) LeaveSearchLine(window);
  KeepTyping(window, [&] {
    if (WindowHasListBox(window)) desktop->windows.move(WindowAt(window).listBox, BoxOf(ListBoxRect(window)));
    TellContents(ContentsOf(window).resized, window);
    ShowPage(window, WindowAt(window).page, true);
    if (WindowCurrentRow(window) >= 0) ScrollMatrixRowIntoView(window, WindowCurrentRow(window));
  });
}

void Handle(const desk::Repaint &event) {
  if (IsBar(event.window)) return PaintBar(event.window);
  PaintWindow(WindowOfHandle(event.window));
}

void Handle(const desk::CloseAsked &event) {
  if (event.window == desk::frame) return CloseFrame();
  const Window window = WindowOfHandle(event.window);
  if (IsIdle() && WindowClassOf(window) != LoginClass) CloseWindowAsk(window);
}

void GiveInput(Window window) {
  const WindowRecord &record = WindowAt(window);
  if (record.listBox) desktop->windows.focus(record.listBox);
  if (record.editor) desktop->windows.focus(record.editor);
}

// Asks the desktop which window is current. It may no longer be the one that the event names.
void Handle(const desk::Activated &) {
  shell.current = WindowOfHandle(desktop->windows.current());
  shell.commandsChanged = true;
  GiveInput(shell.current);
  // The user may have stored records in other windows. So a list is painted again when he returns to it.
  if (IsList(shell.current)) InvalidateWindowRecord(shell.current);
}

void Handle(const desk::Focused &event) {
  const Window window = WindowOfHandle(event.window);
  if (window == shell.current || IsPopup(WindowDefinition(window))) GiveInput(window);
}

void Handle(const desk::StateChanged &) { shell.commandsChanged = true; }

// ---- what the user does -------------------------------------------------------------------------------------------------

void Handle(const desk::ShiftKeys &event) {
  shell.ctrl = event.ctrl;
  const Window window = event.shift && event.ctrl ? shell.current : 0;
  if (window == shell.underlined) return;
  DrawMnemonics(std::exchange(shell.underlined, window), false);
  DrawMnemonics(window, true);
}

void Handle(const desk::Mouse &event) {
  if (IsBar(event.window)) return BarMouse(event);
  const Window window = WindowOfHandle(event.window);
  const DrawOn port(window);
  switch (event.kind) {
  case desk::Mouse::move:
    if (IsIdle()) TrackWindowItem(window, event.at);
    break;
  case desk::Mouse::press:
  case desk::Mouse::doubleClick:
    if (IsIdle()) WindowClick(window, event.at, {event.kind == desk::Mouse::doubleClick, event.shift});
    break;
  case desk::Mouse::release:
    if (IsItemPressed()) ReleaseWindowItem(IsIdle() ? window : 0, event.at);
    break;
  case desk::Mouse::rightPress: break;
  }
}

void Handle(const desk::KeyDown &event) {
  if (event.key == desk::Key::escape) userBreak = true;
}
void Handle(const desk::Typed &) {}

void Handle(const desk::Scrolled &event) {
  if (IsIdle()) ScrollView(WindowOfHandle(event.window), event.bar, event.step, event.position);
}
void Handle(const desk::Pressed &event) {
  if (IsIdle() && IsBar(event.window)) BarButton(event.button);
}
void Handle(const desk::Command &event) {
  const bool isExit = event.number == CommandOf(Menu::file, FileItem::exit);
  if (IsIdle() || isExit || IsEndSessionCommand(event.number)) FrameCommand(event.number);
}
void Handle(const desk::SocketEvent &event) { HandleSocketEvent(event); }

// ---- the program ----------------------------------------------------------------------------------------------------------

// An event can arrive while another one is being handled, for example while a message waits for the user's answer. The
// records of closed windows are freed when the outermost event is over.
struct EventAtHand {
  EventAtHand() { shell.eventsAtHand++; }
  ~EventAtHand() {
    if (--shell.eventsAtHand == 0) FreeClosedRecords();
  }
};

class Frame : public desk::Program {
public:
  bool preview(const desk::Event &event) override {
    const EventAtHand atHand;
    const auto *pressed = std::get_if<desk::Mouse>(&event);
    if (std::holds_alternative<desk::KeyDown>(event) || (pressed && pressed->kind == desk::Mouse::press))
      ForgetStatus();
    if (const auto *key = std::get_if<desk::KeyDown>(&event)) return KeyPreTranslate(*key);
    if (const auto *typed = std::get_if<desk::Typed>(&event)) return TypedCharacter(*typed);
    if (const auto *mouse = std::get_if<desk::Mouse>(&event)) return previewMouse(*mouse);
    return false;
  }

  void handle(const desk::Event &event) override {
    const EventAtHand atHand;
    std::visit([](const auto &each) { Handle(each); }, event);
  }

  // Paints the windows first, then updates menus and buttons. These depend on which record of a list is selected, and
  // painting the list can change the selection.
  void settled() override {
    if (shell.eventsAtHand == 0) ForgetBlocksOfOthers();
    if (shell.eventsAtHand == 0 && !IsBusy()) {
      ReplayWaitingChunk();
      userBreak = false; // if the user has pressed Esc, he meant a job that has ended by now
      if (std::exchange(shell.closeAfterJob, false)) CloseFrame();
    }
    RefreshServerFigures();
    if (std::exchange(shell.repaintPending, false))
      for (Window window = 1; window <= LastWindow; window++)
        if (WindowAt(window).repaint && !shell.quit) PaintWindowContents(window);
    if (std::exchange(shell.commandsChanged, false)) {
      UpdateToolbarButtons();
      RefreshMenus(IsWindowIconic(shell.current) ? 0 : shell.current);
    }
  }

  bool mayEndSession() override { return shell.modal || (!IsBusy() && QueryCloseAllWindows()); }

private:
  // Handles mouse events before the text editor or list box under the mouse gets them. A double click anywhere in a
  // list box chooses its selected line.
  static bool previewMouse(const desk::Mouse &mouse) {
    const Window window = WindowOfHandle(mouse.window);
    if (mouse.kind == desk::Mouse::release && mouse.control && mouse.control == WindowAt(window).editor)
      EditorClicked(window);
    if (mouse.kind == desk::Mouse::rightPress) PopUpModuleMenu();
    if (mouse.kind != desk::Mouse::doubleClick || !WindowHasListBox(shell.current)) return false;
    if (IsIdle()) DefaultWindowAction(shell.current);
    return true;
  }
};

} // namespace

desk::Program &FrameProgram() {
  static Frame program;
  return program;
}

bool QueryCloseAllWindows() {
  for (Window window = 1; window <= LastWindow; window++)
    if (IsWindowOpen(window) && !CloseWindowAsk(window)) return false;
  return true;
}

bool MayLeaveOthers() {
  const auto works = [](const SessionPointer &session) { return session->userAccepted; };
  if (nobodyIsHere || std::ranges::none_of(AllSessions(), works)) return true;
  return M4AskYesNoCancel(GetLangText(texts::Sharing::EndWhileOthersWork), desk::Answer::no) == desk::Answer::yes;
}

bool IsToEnd() { return shell.quit || shell.closeAfterJob; }

void CloseFrame() {
  if (IsServerSilent()) { // no record can be stored now, so the user is not asked about his changes
    QuitProgram();
  } else if (IsBusy()) {
    userBreak = shell.closeAfterJob = true;
  } else if (shell.modal) { // the login is open, so there are no changed records to ask about
    EndModal(true);
    QuitProgram();
  } else if (MayLeaveOthers() && QueryCloseAllWindows() && CloseAllWindowsAndDb()) {
    QuitProgram();
  }
}
