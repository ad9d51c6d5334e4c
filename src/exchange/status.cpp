#include "exchange/status.h"

#include "classes/frame.h"
#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/engine/engine.h"
#include "output/needs.h"
#include "windows/window/titles.h"
#include "windows/window/window.h"

namespace {

Window statusWindow = 0;
std::array<std::string, 2> lines; // the two lines of text in the window

// The window is drawn at most once in `interval`, as an import can read thousands of records in a second.
constexpr long interval = 100; // milliseconds
bool IsTimeToDraw(long &last) {
  const long now = desktop->machine.milliseconds();
  if (now - last < interval) return false;
  last = now;
  return true;
}

} // namespace

void OpenStatusWindow(std::string_view title) {
  CloseStatusWindow();
  lines = {};
  if (RunsAsServer()) return;
  statusWindow = CreateWindowOfClass(ImpWClass);
  if (statusWindow) SetWindowTitle(statusWindow, title);
}

void CloseStatusWindow() {
  if (const Window window = std::exchange(statusWindow, 0)) CloseWindowSlot(window);
}

void ShowStatusText(std::string_view text, int line) {
  static long last;
  if (!statusWindow) return;
  lines[line == 1 ? 0 : 1] = text;
  if (!IsTimeToDraw(last)) return;
  const DrawOn port(statusWindow);
  for (int y = 40; const std::string &shown : lines) {
    PortDrawText(20, y, shown + std::string(38, ' ')); // blanks overwrite a longer text
    y += 20;
  }
}

void ShowFileProgress(std::int64_t position, std::int64_t size) {
  static long last;
  if (!statusWindow || !IsTimeToDraw(last)) return;
  const DrawOn port(statusWindow);
  if (const std::int32_t free = D4FreeSectors()) // a client gets 0, as its server has the database
    PortDrawText(20, 100, IntToText(free).str() + std::string(10, ' '));
  PortFrameRect(InitRect(20, 150, 220, 166));
  const auto width = static_cast<int>(198 * position / std::max<std::int64_t>(size, 1));
  PortFillRect(InitRect(21, 151, 21 + width, 165), Pen::grey);
}
