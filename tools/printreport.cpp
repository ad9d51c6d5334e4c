// printreport COMPANY.ODB NUMBER FILE.pdf [FIELD=VALUE...]: prints a report as its window would, to look at its pages.
//
//   build/printreport DEMO.ODB 20 balance.pdf Period2Str=2026-01-01:2026-12-31 Opt6=1
//
// The company is only read, but for the printer settings of the report.
#include "tool.h"

#include "core/services.h"
#include "database/engine/engine.h"
#include "database/records/database.h"
#include "definitions/descriptions.h"
#include "definitions/language.h"
#include "desk/charset.h"
#include "desk/qt/qtdesktop.h"
#include "output/pagesetup.h"
#include "output/runs.h"
#include "values/Medium.h"
#include "windows/specifications.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

static bool SetByName(RcVc &spec, std::string_view change) {
  const std::size_t equals = std::min(change.find('='), change.size());
  const FieldDesc *field = DescribeRecord(RcVc::number).find(change.substr(0, equals));
  if (!field || equals == change.size()) return false;
  Str2Field(reinterpret_cast<std::byte *>(&spec) + field->offset, field->type, field->length,
            desk::FromUtf8(change.substr(equals + 1)));
  return true;
}

static int WindowOf(int report) {
  for (const auto &entry : TheLanguage().reports)
    if (entry.number == report) return entry.specification;
  return 0;
}

int main(int count, char **arguments) {
  if (count < 4) {
    std::fprintf(stderr, "printreport <database> <number> <new pdf> [<field>=<value>...]\n");
    return 2;
  }
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  const auto shown = desk::OpenQtDesktop(count, arguments);
  desktop = shown.get();
  if (!BeginTool()) return 1;
  if (D4OpenDatabase(arguments[1]) != 0 || !InitDatabaseSession()) return 1;

  const int number = std::atoi(arguments[2]);
  currentRun.rn = static_cast<std::int16_t>(number);
  InitReportSpec(currentRun, WindowOf(number));
  currentRun.Media = Medium::printer;
  for (int i = 4; i < count; i++)
    if (!SetByName(currentRun, arguments[i])) std::fprintf(stderr, "what is %s?\n", arguments[i]);
  currentRun.Period2Str = GetPeriodDates(currentRun.Period2Str, currentRun.sStartDate, currentRun.sEndDate);

  std::remove(arguments[3]);
  SavePageSetup(number, desk::PrintToFile(std::filesystem::absolute(arguments[3])));
  RunReportWithOutput();
  DeletePageSetup(number);
  CloseAllWindowsAndDb();
  return 0;
}
