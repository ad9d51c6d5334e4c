#include "output/scripts.h"

#include "output/writer.h"

namespace {

void LightRule(int from, int to) { RepRuleBetween(from, to, lightRule); }
void BlackRule(int from, int to) { RepRuleBetween(from, to, blackRule); }

constexpr ScriptBuiltin calls[] = {
    {103, BuiltinFor<RepBeginLine>}, {104, BuiltinFor<RepEndLine>},
    {105, BuiltinFor<RepText>},      {107, BuiltinFor<LightRule>},
    {108, BuiltinFor<RepEnd>},       {109, BuiltinFor<BlackRule>},
    {116, BuiltinFor<RepHeaderFinish>}, {110, BuiltinFor<RepStartWithHeaderNoSelection>},
};

} // namespace

std::span<const ScriptBuiltin> ScriptReportCalls() { return calls; }
