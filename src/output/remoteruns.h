// How a client lets its server run reports, exports and jobs. Until the server has finished, the client prints or shows
// what the server sends.
#pragma once

#include "database/network/requests.h"

// Exists while a client waits for a report or job that it has requested from the server. Output that arrives in this
// time belongs to `spec`. A report that is still open at the end is closed as incomplete, and the user gets a message,
// unless he broke it off himself.
class RunAtServer {
public:
  explicit RunAtServer(const RcVc &spec = {});
  ~RunAtServer();
  RunAtServer(const RunAtServer &) = delete;
};

// Let the server run what currentRun specifies.
void ReportAtServer();
void ExportAtServer();
void MaintenanceAtServer();
void BatchJobAtServer(int job);

bool ReplayChunk(MessageReader &chunk); // for replayChunk (database/network/client.h)

std::span<const Request> RunRequests();
