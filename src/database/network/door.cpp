/*
 * Passes the requests of four groups to AddRequests(), then connects the calls that scripts make
 * on records.
 */
#include "database/network/door.h"

#include "database/network/upload.h"
#include "database/records/scripts.h"

void JoinDatabase() {
  for (const auto requests : {RecordRequests, SessionRequests, LayoutRequests, UploadRequests}) AddRequests(requests());
  ConnectBuiltins(BuiltinGroup::records, ScriptRecordCalls());
}
