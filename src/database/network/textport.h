// The port for text commands: other programs, such as web shops and scales, send commands as lines of text
// (docs/text-commands.md). Each message gets one reply. Each connection has its own session.
#pragma once

#include "database/network/transport.h"
#include "database/records/session.h"

#include <span>

constexpr int EvalPortOffset = 2; // this port is two above that for clients

struct TextSession {
  Session work; // CurrentSession() returns this while a command of the connection runs
  bool loggedIn = false;
  Connection *connection = nullptr;
};

struct TextCommands {
  // If `busy` is true, other work is running, and the command must be refused.
  std::string (*answer)(TextSession &session, std::string_view request, bool busy);
  bool (*isLogin)(std::string_view request);
  bool (*isQuestion)(std::string_view request); // true for a command that only reads; clients can work while it runs
  void (*end)(TextSession &session);            // called when the connection has ended
};
int ListenEvalPort(int port, TextCommands commands); // returns the port, or 0 if another program uses it

std::span<TextSession *const> AllTextSessions(); // the oldest connection comes first
