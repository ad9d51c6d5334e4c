#include "database/records/scripts.h"

#include "blocks/SysMakeBlock.h"
#include "core/needs.h"
#include "core/services.h"
#include "database/records/records.h"
#include "definitions/script/script.h"
#include "desk/paths.h"
#include "texts/Log.h"

namespace {

bool GetRecord(ScriptRecord &record, int fields, bool exact) {
  return FindRecord(record.number, record.data, fields, exact);
}
bool NextInKey(ScriptRecord &record, int fields) {
  return NextRecord(record.number, record.data, fields, true, record.position);
}
constexpr ScriptBuiltin calls[] = {{106, BuiltinFor<GetRecord>}, {114, BuiltinFor<NextInKey>}};

} // namespace

std::span<const ScriptBuiltin> ScriptRecordCalls() { return calls; }

void RunStartScripts() {
  std::vector<std::string> modules;
  for (const SysMakeBlock &module : SettingsRows<SysMakeBlock>())
    if (!module.FileName.empty()) modules.push_back(module.FileName.str());
  LoadScriptModules(modules);

  constexpr std::string_view script = "userspec.oal";
  if (!desk::FileExists(desk::LocalPath(script))) return;
  if (RunsAsServer()) M4Log(texts::Log::StartScript, script);
  RunScriptFile(script);
}
