/*
 * Gives scripts a numbered table of report writer calls, and notes in a flag whether a report is
 * open, so that EndReportOfScript() closes one that the script did not end itself.
 */
#include "output/scripts.h"

#include "definitions/needs.h"
#include "definitions/script/needs.h"
#include "output/runs.h"
#include "output/writer.h"

namespace {

bool reportIsOpen = false;

void ReportBegin(std::string_view title) {
  RepStartWithHeaderNoSelection(title);
  reportIsOpen = true;
}
void ReportEnd() {
  reportIsOpen = false;
  RepEnd();
}
void LightRule(int from, int to) { RepRuleBetween(from, to, lightRule); }
void BlackRule(int from, int to) { RepRuleBetween(from, to, blackRule); }

constexpr ScriptBuiltin calls[] = {
    {103, BuiltinFor<RepBeginLine>},    {104, BuiltinFor<RepEndLine>},  {105, BuiltinFor<RepText>},
    {107, BuiltinFor<LightRule>},       {108, BuiltinFor<ReportEnd>},   {109, BuiltinFor<BlackRule>},
    {116, BuiltinFor<RepHeaderFinish>}, {110, BuiltinFor<ReportBegin>},
};

} // namespace

std::span<const ScriptBuiltin> ScriptReportCalls() { return calls; }

void BeginRunOfScript() {
  // Replaces the whole record, so that no setting of an earlier run remains.
  currentRun = {.Media = Medium::window};
  SetReportDatesToToday();
}

void EndReportOfScript() {
  if (reportIsOpen) ReportEnd();
}
