// Writes a report of 100,000 lines to a text file and to a window on Qt. The limits are what a user is willing to wait.
#include "app/wiring.h"
#include "classes/frame.h"
#include "core/services.h"
#include "desk/qt/qtdesktop.h"
#include "output/needs.h"
#include "output/report.h"
#include "output/reportwindow.h"
#include "output/runs.h"
#include "support/bench.h"
#include "support/company.h"
#include "texts/SalesJournal.h"
#include "windows/frame/frame.h"
#include "windows/window/window.h"

#include <cstdlib>

namespace {

// Times the same report into a text file and into a window, and then the jumps to other places in
// that window. SecondsOnMedium sets `currentRun` to the medium and to the number under which main
// has added LongReport. The file run uses the desktop that comes with Company, and the window run
// needs the Qt desktop with its frame open.
constexpr int lines = 100'000, longReport = 1000;

void LongReport(RcVc &) {
  Report report(texts::SalesJournal::Title);
  // The break is polled before each line, so its cost is part of the measured time.
  for (std::int32_t line = 0; line < lines && !PollUserBreak(); line++)
    report.line()
        .at(0, line)
        .at(50, DateAddDays({1, 1, 2020}, line / 100))
        .at(120, "A customer with a name")
        .right(390, m4val(line) / 8)
        .right(480, m4val(line) * 10);
}

double SecondsOnMedium(int medium) {
  currentRun = {.Media = static_cast<std::int16_t>(medium), .rn = longReport};
  return Seconds(RunReportWithOutput);
}

} // namespace

int main(int count, char **arguments) {
  Company company;
  JoinTables();
  const Run runs[] = {{longReport, LongReport}};
  reports.add(runs);

  company.screen.dialogs.files = {(company.screen.folder / "REPORT.TXT").string()};
  PrintComparison("100,000 report lines to a file / the limit", SecondsOnMedium(Medium::textFile), 1);

  // Qt reads this variable when it starts, so it is set before OpenQtDesktop. The offscreen
  // platform needs no display.
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  const auto qt = desk::OpenQtDesktop(count, arguments);
  desktop = qt.get();
  desktop->loop.serve(&FrameProgram());
  desktop->windows.openFrame("Ovrin", 70);
  PrintComparison("100,000 report lines to a window / the limit", SecondsOnMedium(Medium::window), 2);

  const Window window = FindWindowOfClass(ReportClass);
  constexpr int jumps = 100, height = 15 * lines;
  const double jump = Measure(jumps, [&] {
    for (int i = 0; i < jumps; i++) {
      // Each jump goes 118,785 further within a height of 1,500,000: number 13 comes to 1,544,205
      // and so lands at 44,205.
      ScrollReport(window, i * 7919 * 15 % height, ReportArea(window).height(), height);
      PaintReport(window);
    }
  });
  PrintComparison("scrolling to any place of it / a frame of the screen", jump, 1.0 / 60);
  CloseAllWindowsAndDb();
  // `qt` is destroyed when main ends, before `company`, so `desktop` must not point to it any
  // longer.
  desktop = &company.screen.interface;
}
