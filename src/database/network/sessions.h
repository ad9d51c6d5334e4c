// The workstations that are logged in at this server. A session belongs to the connection that it was made on, and ends
// with it at the latest.
#pragma once

#include "database/network/outbox.h"
#include "database/records/session.h"

#include <span>

struct DVP;

constexpr std::size_t MostSessions = 50;

struct ClientSession {
  Session work; // has the session's id and, after the login, the user
  Str<20> name; // the name that the workstation sends: its address
  std::int16_t platformCode = 0;
  std::shared_ptr<Connection> connection;
  bool userAccepted = false;       // whether the latest login of a user was accepted
  DVP *snapshot = nullptr;         // if set, the session reads this state; released with the session
  std::int64_t sizeAtSnapshot = 0; // of the file, when the snapshot was taken
  bool lostSnapshot = false;       // the snapshot was given up, and the user has not been told yet
  bool hasNamesake = false;        // another workstation has the same name, and the user has not been told yet
  Outbox outbox{connection};

  explicit ClientSession(std::shared_ptr<Connection> connection) : connection(std::move(connection)) {}
  ClientSession(const ClientSession &) = delete;
  ~ClientSession();
};

// Code that waits or polls has to keep one of these, as the session may end meanwhile.
using SessionPointer = std::shared_ptr<ClientSession>;

std::int32_t NewSessionId(); // from 1; also for programs that send text commands (textport.h)

SessionPointer BeginSession(std::shared_ptr<Connection> connection, std::string_view name,
                            std::int16_t platformCode); // null if all places are taken
void EndSession(std::int32_t id);                       // releases its locks, also for a session of textport.h
void EndSessionById(std::int32_t id);                   // also works in a client, if its user has the right

// While a snapshot exists, the file keeps the data that it shows, and grows with every store. A snapshot that has cost
// too much room is released.
bool IsTooMuchForSnapshot(std::int64_t grown); // `grown`: by how many bytes the file has grown meanwhile
void GiveUpOldSnapshots();

std::span<const SessionPointer> AllSessions(); // in the order of their logins
SessionPointer FindSession(std::int32_t id);
SessionPointer FindSessionByUser(std::string_view name); // by the name of the workstation, or the code of its user
void TellNamesakes(ClientSession &session);              // called when a user has just logged in
str255 SessionListLine(const ClientSession &session);    // like `Anna Berg  @10.0.0.7(12)`; "+ @" marks the current one
SessionPointer ServedSession();                          // the one being served; null while a text command runs
