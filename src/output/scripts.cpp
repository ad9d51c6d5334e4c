#include "output/scripts.h"

#include "definitions/needs.h"
#include "output/runs.h"
#include "output/writer.h"

namespace {

bool reportIsOpen = false;

// At the start of the program nobody has chosen a medium yet.
void ReportBegin(std::string_view title) {
  if (currentRun.Media == 0) currentRun.Media = Medium::window;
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

void EndReportOfScript() {
  if (reportIsOpen) ReportEnd();
}
