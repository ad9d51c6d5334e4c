// The workstations that are logged in at this server. A session belongs to the connection that it was made on, and ends
// with it at the latest.
#pragma once

#include "database/network/outbox.h"
#include "database/records/session.h"

#include <span>

struct DVP;

constexpr std::size_t MostSessions = 50;

struct ClientSession {
  Session work; // its id and, after his login, its user
  Str<20> name; // as the workstation calls itself: its address
  std::int16_t platformCode = 0;
  std::shared_ptr<Connection> connection;
  bool userAccepted = false;       // by the latest login of a user
  DVP *snapshot = nullptr;         // what its reads see while it holds one; released with the session
  std::int64_t sizeAtSnapshot = 0; // of the database
  bool lostSnapshot = false;       // its user has not been told yet
  bool hasNamesake = false;        // nor of that
  Outbox outbox{connection};

  explicit ClientSession(std::shared_ptr<Connection> connection) : connection(std::move(connection)) {}
  ClientSession(const ClientSession &) = delete;
  ~ClientSession();
};

// Whoever waits or polls keeps one of these: the session may end meanwhile.
using SessionPointer = std::shared_ptr<ClientSession>;

std::int32_t NewSessionId(); // from 1; also for the connections of text commands

SessionPointer BeginSession(std::shared_ptr<Connection> connection, std::string_view name,
                            std::int16_t platformCode); // none: all are taken
void EndSession(std::int32_t id);                       // frees the locks of that id, also when it is no workstation's
void EndSessionById(std::int32_t id);                   // also from a client whose user has the right

// What a snapshot shows cannot be used again for what is stored meanwhile. One that has cost too much room is released.
bool IsTooMuchForSnapshot(std::int64_t grown); // of the database, in bytes
void GiveUpOldSnapshots();

std::span<const SessionPointer> AllSessions(); // in the order of their logins
SessionPointer FindSession(std::int32_t id);
SessionPointer FindSessionByUser(std::string_view name); // where that person works, or that workstation
void TellNamesakes(ClientSession &session);              // where a user has just logged in
str255 SessionListLine(const ClientSession &session);    // `Anna Berg  @10.0.0.7(12)`, "+ @" for the current one
SessionPointer ServedSession();                          // whose request runs; none outside a binary request
