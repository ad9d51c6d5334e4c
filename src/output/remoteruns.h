// How a client has reports, exports and jobs run by its server. While it waits for their end, it prints or shows what
// the server sends.
#pragma once

#include "database/network/requests.h"

// Exists while a client waits for the run that it has requested. Output that arrives meanwhile belongs to the run with
// this specification. A report that is still open at the end is closed as incomplete, and the user gets a message,
// unless he broke it off himself.
class RunAtServer {
public:
  explicit RunAtServer(const RcVc &spec = {});
  ~RunAtServer();
  RunAtServer(const RunAtServer &) = delete;
};

// These send currentRun to the server.
void ReportAtServer();
void ExportAtServer();
void MaintenanceAtServer();
void BatchJobAtServer(int job);

bool ReplayChunk(MessageReader &chunk); // for replayChunk (database/network/client.h)

std::span<const Request> RunRequests();
