// The port of the text commands (docs/text-commands.md). A message is a length and lines of text, and gets one reply.
// Every connection has a session of its own, which ends with it.
#pragma once

#include "database/network/transport.h"
#include "database/records/session.h"

#include <span>

constexpr int EvalPortOffset = 2; // added to the port of the workstations

struct TextSession {
  Session work; // the current session while its commands run
  bool loggedIn = false;
  Connection *connection = nullptr;
};

struct TextCommands {
  // `busy`: the server is in the middle of other work, and nothing may run.
  std::string (*answer)(TextSession &session, std::string_view request, bool busy);
  bool (*isLogin)(std::string_view request);
  bool (*isQuestion)(std::string_view request); // a command that only reads, perhaps for long
  void (*end)(TextSession &session);            // frees what the session holds
};
int ListenEvalPort(int port, TextCommands commands); // returns the port, or 0 if it cannot be used

std::span<TextSession *const> AllTextSessions(); // in the order in which they were opened
