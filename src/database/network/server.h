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

int ListenServerPort(int port); // returns the port, or 0 if it cannot be used

// Ends the sessions for which `unwanted` is true, also those of programs that send text commands (textport.h). It
// closes their connections, so that their users notice it at once.
void DropSessions(const std::function<bool(const Session &)> &unwanted);

bool IsServerBusyFor(RequestClass kind);
bool IsServingJob(); // the innermost request is a report or long job

// While an object of this class exists, the program works for the given session: that of a client, or of a program that
// sends text commands. Messages to the user are kept for the reply. At the end, the state of the interrupted work is
// restored.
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

// If set, this function runs the work of each request: it calls `work` once. Code that builds on the network saves and
// restores its own state around this call, and finishes the output of the request before the reply is sent.
inline void (*aroundRequest)(const std::function<void()> &work) = nullptr;
