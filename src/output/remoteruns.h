// Runs that a client lets its server do. It carries out what they write while it waits for their end.
#pragma once

#include "database/network/requests.h"

// Around the request of a run: the chunks that come meanwhile are those of a run with that specification. A report that
// has not been ended afterwards is closed as incomplete, which the user is told unless he broke it off himself.
class RunAtServer {
public:
  explicit RunAtServer(const RcVc &spec = {});
  ~RunAtServer();
  RunAtServer(const RunAtServer &) = delete;
};

// With currentRun.
void ReportAtServer();
void ExportAtServer();
void MaintenanceAtServer();
void BatchJobAtServer(int job);

bool ReplayChunk(MessageReader &chunk); // for replayChunk (database/network/client.h)

std::span<const Request> RunRequests();
