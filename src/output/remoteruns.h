// How a client lets its server run reports, exports and jobs. Until the server has finished, the client prints or shows
// what the server sends.
#pragma once

#include "database/network/requests.h"

// Exists while a client waits for a report or job that it has requested from its server, with the settings `spec`. If
// the server stops before the report is complete, the report is closed, and the user gets a message.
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
