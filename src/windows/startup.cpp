#include "windows/startup.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "definitions/needs.h"

int ProgramMain(std::string_view) { return {}; }
void MainMessageLoop() {}
void WaitCursor() { desktop->windows.showBusy(true); }
void ArrowCursor() { desktop->windows.showBusy(false); }

bool PollUserBreak() {
  if (desktop && desktop->loop.poll()) userBreak = true;
  return userBreak;
}
