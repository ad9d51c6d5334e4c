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
bool IsServingJob(); // true while a report or another long job of a client runs

// While an object of this class exists, the program works for `session`, which belongs to a client or to a program that
// sends text commands. Messages to the user go into `status`. The destructor restores the state of the work that was
// interrupted.
class ServedRequest {
public:
  ServedRequest(Session &session, RequestClass kind, DVP *view = nullptr); // null: reads the newest state
  ~ServedRequest();
  ServedRequest(const ServedRequest &) = delete;

  void run(const std::function<void()> &work) const; // runs `work` through the function aroundRequest (below)

  ReplyStatus status; // contains the last message to the user

private:
  ServeSession session_;
  std::optional<RequestClass> classBefore_;
  const MessagesTo reply_;
  ErrorPosition positionBefore_;
  OwnBreak break_;
  DVP *viewBefore_;
};

// If this function is set, it is called for each request, and has to call `work` once. It saves the settings and the
// output of the job that was interrupted, and restores them afterwards.
inline void (*aroundRequest)(const std::function<void()> &work) = nullptr;
