#include "windows/jobs/reports.h"

#include "classes/frame.h"
#include "output/needs.h"
#include "output/reportwindow.h"
#include "windows/frame/commands.h"
#include "windows/frame/menus.h"
#include "windows/jobs/jobs.h"
#include "windows/window/controls.h"
#include "windows/window/positions.h"
#include "windows/window/scrolling.h"
#include "windows/window/titles.h"
#include "windows/window/windowrecord.h"

const WindowContents ReportContents{
    .type = wtReport,
    .area = ReportArea,
    .resized = ReportResized,
    .paintStatics = PaintReportHead,
    .paint = PaintReport,
    .paintStrip = PaintReportStrip,
    .press = [](Window window, desk::Point at,
                MouseKeys keys) { return ClickReport(window, at.x, at.y, keys.doubleClick); },
};

static constexpr int runAgain = 1; // item of the report window's menu

// Runs the report of this window again. When a new window has opened at the same position, the old one closes.
static void RunReportAgain(Window window) {
  if (!MayStartJob()) return;
  KeepReportPlace(window);
  StartReport(Shown<RcVc>(window));
  if (!ForgetReportPlace()) CloseWindowAsk(window);
}

std::span<const WindowRules> ReportWindowRules() {
  static const WindowRules rules[] = {WindowRulesFor<RcVc>{
      .windowClass = ReportClass,
      .menuItem =
          [](Window window, RcVc &, int item) {
            if (item == runAgain) RunReportAgain(window);
          },
  }};
  return rules;
}

// ---- what the output room needs -------------------------------------------------------------------------------------

int OpenReportWindow(std::string_view title, const RcVc &spec) {
  const Window window = CreateWindowOfClass(ReportClass);
  if (!window) return 0;
  Shown<RcVc>(window) = spec;
  SetWindowTitle(window, title);
  EnableWindowMenuItem(window, runAgain, false);
  return window;
}

RcVc &ReportWindowSpec(int window) { return Shown<RcVc>(window); }

void ReportWritten(int window) {
  EnableWindowMenuItem(window, runAgain, true);
  CreateItemControls(window, false); // places the scroll bar below the report's head, whose height is known only now
  InvalidateWindow(window);
}

std::int32_t ReportTop(int window) { return ControlAt(window, 0).first; }

void ScrollReport(int window, std::int32_t top, int visible, std::int32_t height) {
  ControlState &bar = ControlAt(window, 0);
  bar.count = height;
  bar.visible = visible;
  ScrollTo(window, 0, top);
  UpdateScrollBars(window);
}
