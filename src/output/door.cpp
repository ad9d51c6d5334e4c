#include "output/door.h"

#include "database/network/client.h"
#include "database/network/server.h"
#include "output/remoteruns.h"
#include "output/scripts.h"
#include "output/serving.h"

void JoinOutput() {
  AddRequests(RunRequests());
  aroundRequest = WithRunOfItsOwn;
  replayChunk = ReplayChunk;
  ConnectBuiltins(BuiltinGroup::records, ScriptReportCalls());
}
