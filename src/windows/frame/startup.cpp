/*
 * Sets up the main window and holds the event loop with the flag that ends it. OpenFrame must come
 * first, because it resets the shared shell state, and a quit flag set earlier would be lost.
 */
#include "windows/frame/startup.h"

#include "core/drawing.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "definitions/needs.h"
#include "texts/Program.h"
#include "windows/frame/bars.h"
#include "windows/frame/frame.h"
#include "windows/frame/menus.h"
#include "windows/frame/progress.h"
#include "windows/frame/shell.h"

void OpenFrame(std::string_view title) {
  shell = {.starting = true};
  CreateScreenFonts();
  desktop->loop.serve(&FrameProgram());
  BuildFrameMenus();
  desktop->windows.openFrame(title.empty() ? GetLangText(texts::Program::Name).view() : title, BottomBarHeight());
  CreateToolBars();
  RefreshMenus(0);
}

void MainMessageLoop() {
  desktop->loop.run([] { return shell.quit || shell.modalDone; });
}

void QuitProgram() {
  shell.quit = true;
  desktop->loop.quit();
}
bool IsQuitting() { return shell.quit; }

void WaitCursor() { desktop->windows.showBusy(true); }
void ArrowCursor() { desktop->windows.showBusy(false); }

// Restores the old looksAround, so that a nested call leaves it set for the outer one. A break is
// only added to userBreak here, not cleared.
bool PollUserBreak() {
  const bool before = std::exchange(shell.looksAround, true);
  if (desktop && desktop->loop.poll()) userBreak = true;
  shell.looksAround = before;
  CountRecord();
  return userBreak;
}
