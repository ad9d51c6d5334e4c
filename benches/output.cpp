// Long reports, against the C library writing the same lines to a file.
#include "core/drawing.h"
#include "core/userbreak.h"
#include "output/report.h"
#include "output/runs.h"
#include "output/windowstand.h"
#include "support/bench.h"
#include "support/company.h"

#include <cstdio>
#include <cstdlib>

namespace {

// Times a report of 100,000 lines on three media, each against one fprintf loop that writes the
// same fields, and then times scrolling through the report window that is left open. `run` fills
// `currentRun` and the answer to the file dialog before RunReportWithOutput; the number 1000 leads
// to LongReport, which main has added to `reports`. The scroll test needs the window run before
// it, since it takes its window from `standWindows`.
constexpr std::int32_t lines = 100'000;
const m4val price("1234.56");

void LongReport(RcVc &) {
  Report report("Long report");
  for (std::int32_t i = 0; i < lines; i++)
    report.line().at(0, i).at(60, CurrentDate).at(120, "Nordic Timber & Sons").right(380, price).right(480, "EUR");
}

void WithLibrary(const std::filesystem::path &place) {
  std::FILE *file = std::fopen(place.c_str(), "w");
  for (std::int32_t i = 0; i < lines; i++)
    std::fprintf(file, "%d\t%04d-%02d-%02d\t%s\t%.2f\t%s\t\r\n", i, CurrentDate.year, CurrentDate.month,
                 CurrentDate.day, "Nordic Timber & Sons", 1234.56, "EUR");
  std::fclose(file);
}

} // namespace

int main() {
  Company company;
  const std::filesystem::path place = company.screen.folder / "out.txt";
  const Run runs[] = {{1000, LongReport}};
  reports.add(runs);
  const auto run = [&](int medium) {
    currentRun = {.Media = static_cast<std::int16_t>(medium), .rn = 1000};
    company.screen.dialogs.files = {place.string()};
    RunReportWithOutput();
    // A run that was broken off would give a time that is too short, so the program ends here with
    // status 1.
    if (userBreak) std::exit(1);
  };
  const double theirs = Measure(1, [&] { WithLibrary(place); });
  PrintComparison("100,000 lines to a text file / fprintf", Measure(1, [&] { run(Medium::textFile); }), theirs);
  PrintComparison("100,000 lines to a report window / fprintf", Measure(1, [&] { run(Medium::window); }), theirs);
  PrintComparison("100,000 lines to paper / fprintf", Measure(1, [&] { run(Medium::printer); }), theirs);

  // What the user waits for when he moves the scroll bar.
  const int window = standWindows.rbegin()->first;
  std::int32_t top = 0;
  const double scroll = Measure(1000, [&] {
    for (int i = 0; i < 1000; i++) {
      // The step goes round within the report's height of 1,500,000, so each paint shows another
      // part: 100,003, then 200,006, and after 15 steps 45.
      ScrollReport(window, top = (top + 100'003) % (15 * lines), 300, 15 * lines);
      PaintReport(window);
    }
  });
  PrintComparison("show another part of the report window / fprintf", scroll, theirs);
}
