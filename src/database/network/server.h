// The server: it takes requests from its clients and answers them, one at a time.
//
// A report or long job polls and waits, and so others are served inside it: reads always, stores only inside a report,
// which reads a snapshot of its own. Everything else is answered "busy", and its client asks again.
#pragma once

#include "core/userbreak.h"
#include "database/network/headers.h"
#include "database/network/sessions.h"
#include "database/records/messagesto.h"
#include "database/records/needs.h"

int ListenServerPort(int port); // as Listen does

// Ends those sessions, of either protocol, with their connections, so that their users learn of it at once.
void DropSessions(const std::function<bool(const Session &)> &unwanted);

bool IsServerBusyFor(RequestClass kind);
bool IsServingJob(); // the innermost request is one

// For its length the program works for that session, of either protocol. What is said to the user is kept for the
// reply, and whatever was running finds everything as it left it.
class ServedRequest {
public:
  ServedRequest(Session &session, RequestClass kind, DVP *view = nullptr); // without a view it reads the newest state
  ~ServedRequest();
  ServedRequest(const ServedRequest &) = delete;

  void run(const std::function<void()> &work) const; // inside aroundRequest

  ReplyStatus status; // with the last message

private:
  ServeSession session_;
  std::optional<RequestClass> classBefore_;
  const MessagesTo reply_;
  ErrorPosition positionBefore_;
  OwnBreak break_;
  DVP *viewBefore_;
};

// The rooms above keep and put back their own state here, and finish what a request has left of its output before the
// reply goes. It calls `work` once. Null: they have none.
inline void (*aroundRequest)(const std::function<void()> &work) = nullptr;
