// How a client lets its server run reports, exports and jobs. Until the server has finished, the client prints or shows
// what the server sends.
#pragma once

#include "database/network/requests.h"

// Exists while a client's report or job runs at the server. If the server does not finish it, the destructor closes the
// report and tells the user.
class RunAtServer {
public:
  explicit RunAtServer(const RcVc &spec = {});
  ~RunAtServer();
  RunAtServer(const RunAtServer &) = delete;
};

// These functions ask the server to make the report, or to run the job, that is described in currentRun.
void ReportAtServer();
void ExportAtServer();
void MaintenanceAtServer();
void BatchJobAtServer(int job);

// Shows, prints or writes a part of a report that the server has sent. The network code calls it through `replayChunk`.
bool ReplayChunk(MessageReader &chunk);

std::span<const Request> RunRequests();
