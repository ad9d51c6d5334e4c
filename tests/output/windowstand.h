// Simple versions of the functions from src/windows that a report window needs (output/needs.h). Only for tests that do
// not link src/windows.
#pragma once

#include "output/needs.h"
#include "output/reportwindow.h"

#include "core/services.h"

#include <map>

struct StandWindow {
  RcVc spec;
  std::int32_t top = 0;
  std::vector<std::string> opened; // links that the user clicked
  bool complete = false;
};
inline std::map<int, StandWindow> standWindows;

int OpenReportWindow(std::string_view title, const RcVc &spec) {
  const int window = desktop->windows.open({.place = {0, 0, 640, 420}, .whiteGround = true});
  desktop->windows.setTitle(window, title);
  standWindows[window] = {.spec = spec};
  return window;
}
RcVc &ReportWindowSpec(int window) { return standWindows[window].spec; }
void ReportWritten(int window) {
  standWindows[window].complete = true;
  PaintReportHead(window);
  PaintReport(window);
}
void InvalidateWindow(int) {}
std::int32_t ReportTop(int window) { return standWindows[window].top; }
void ScrollReport(int window, std::int32_t top, int visible, std::int32_t height) {
  standWindows[window].top = std::clamp(top, 0, std::max(height - visible + 1, 0));
}
void ReportDrillDown(int window, int linkKind, std::string_view text, std::int32_t record) {
  standWindows[window].opened.push_back(std::to_string(linkKind) + " " + std::string(text) + " " +
                                        std::to_string(record));
}
