// The server: it takes requests from its clients and answers them, one at a time.
//
// A report or long job polls for new requests, so others are served while it runs: reads always, stores only during a
// report, as that reads a snapshot (a view of the database) of its own. All other requests are answered with "busy",
// and the client asks again.
#pragma once

#include "core/userbreak.h"
#include "database/network/headers.h"
#include "database/network/sessions.h"
#include "database/records/messagesto.h"
#include "database/records/needs.h"

int ListenServerPort(int port); // returns the same as Listen

// Ends the sessions for which `unwanted` is true, also those of text commands. It closes their connections, so that
// their users notice it at once.
void DropSessions(const std::function<bool(const Session &)> &unwanted);

bool IsServerBusyFor(RequestClass kind);
bool IsServingJob(); // the innermost request is a report or long job

// While an object of this class exists, the program works for the given session, of a workstation or of text commands.
// Messages to the user are kept for the reply. At the end, the state of the interrupted work is restored.
class ServedRequest {
public:
  ServedRequest(Session &session, RequestClass kind, DVP *view = nullptr); // without a view it reads the newest state
  ~ServedRequest();
  ServedRequest(const ServedRequest &) = delete;

  void run(const std::function<void()> &work) const; // calls `work` inside aroundRequest

  ReplyStatus status; // has the last message to the user

private:
  ServeSession session_;
  std::optional<RequestClass> classBefore_;
  const MessagesTo reply_;
  ErrorPosition positionBefore_;
  OwnBreak break_;
  DVP *viewBefore_;
};

// Called around the work of each request, and calls `work` once. Rooms that are built on this one save and restore
// their own state in it, and finish the output of the request before its reply is sent. Null: no room needs it.
inline void (*aroundRequest)(const std::function<void()> &work) = nullptr;
