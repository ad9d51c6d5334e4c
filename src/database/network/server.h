// The server answers the requests of its clients, one at a time.
//
// While a report or another long job runs, the server still answers requests that only read. During a report it also
// answers requests that store something, as a report reads a snapshot of the database. To all other requests the server
// answers "busy", and the client asks again.
#pragma once

#include "core/userbreak.h"
#include "database/network/headers.h"
#include "database/network/sessions.h"
#include "database/records/messagesto.h"
#include "database/records/needs.h"

int ListenServerPort(int port); // returns the port, or 0 if another program uses it

// Closes the connections of all sessions for which `unwanted` returns true, so that their users notice it at once. This
// includes programs that send text commands (textport.h).
void DropSessions(const std::function<bool(const Session &)> &unwanted);

bool IsServerBusyFor(RequestClass kind);
bool IsServingJob(); // whether the request that is being answered is for a report or another long job

// A request of a client that the server is answering. Meanwhile, the rights of the client's user apply, and messages go
// to him: they are not shown at the server.
class ServedRequest {
public:
  // `view` is the snapshot of the database that is read; null: the newest state.
  ServedRequest(Session &session, RequestClass kind, DVP *view = nullptr);
  ~ServedRequest();
  ServedRequest(const ServedRequest &) = delete;

  // Calls `work`, which answers the request.
  void run(const std::function<void()> &work) const;

  ReplyStatus status; // contains the last message to the user

private:
  ServeSession session_;
  std::optional<RequestClass> classBefore_;
  const MessagesTo reply_;
  ErrorPosition positionBefore_;
  OwnBreak break_;
  DVP *viewBefore_;
};

// A hook that wraps the handling of each request. A request can interrupt a running report: the hook saves the state of
// the report, calls `work`, and restores the state.
inline void (*aroundRequest)(const std::function<void()> &work) = nullptr;
