// The port of the text commands (docs/text-commands.md): messages that are a length and lines of text, one reply to each.
// Every connection is a session of its own, and ends it.
#pragma once

#include "database/network/transport.h"
#include "database/records/session.h"

#include <span>

constexpr int EvalPortOffset = 2; // from the port of the workstations

struct TextSession {
  Session work; // in force while its commands run
  bool loggedIn = false;
  Connection *connection = nullptr;
};

struct TextCommands {
  // `busy`: the server is in the middle of other work, and nothing may run.
  std::string (*answer)(TextSession &session, std::string_view request, bool busy);
  bool (*isLogin)(std::string_view request);
  bool (*isQuestion)(std::string_view request); // it only reads, perhaps for long
  void (*end)(TextSession &session);            // frees what it holds
};
int ListenEvalPort(int port, TextCommands commands); // as Listen does

std::span<TextSession *const> AllTextSessions(); // in the order in which they were opened
