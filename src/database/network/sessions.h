// The workstations that are logged in at this server. A session ends when its connection is closed, or earlier.
#pragma once

#include "database/network/outbox.h"
#include "database/records/session.h"

#include <span>

struct DVP;

constexpr std::size_t MostSessions = 50;

struct ClientSession {
  Session work; // contains the session's id and, after the login, the user
  Str<20> name; // the name that the workstation sends: its address
  std::int16_t platformCode = 0;
  std::shared_ptr<Connection> connection;
  bool userAccepted = false; // true after a user has logged in
  // The snapshot of the database that the client has asked for; null: it reads the newest state.
  DVP *snapshot = nullptr;
  std::int64_t sizeAtSnapshot = 0; // size of the database file when the snapshot was made
  bool lostSnapshot = false;       // the snapshot was released to save disk space; the user still has to be told
  bool hasNamesake = false;        // another workstation has the same name; the user still has to be told
  Outbox outbox{connection};

  explicit ClientSession(std::shared_ptr<Connection> connection) : connection(std::move(connection)) {}
  ClientSession(const ClientSession &) = delete;
  ~ClientSession();
};

// A session can end while the program waits for something. So use this type for a session that is still needed
// afterwards.
using SessionPointer = std::shared_ptr<ClientSession>;

std::int32_t NewSessionId(); // counts from 1; also used for programs that send text commands (textport.h)

SessionPointer BeginSession(std::shared_ptr<Connection> connection, std::string_view name,
                            std::int16_t platformCode); // null if the server is full
void EndSession(std::int32_t id);                       // also releases its locks on records
void EndSessionById(std::int32_t id); // ends any session; a client can ask for this if its user has the right

// A snapshot makes the database file grow, because the old data that it shows must be kept. GiveUpOldSnapshots releases
// snapshots for which the file has grown too much.
bool IsTooMuchForSnapshot(std::int64_t grown);
void GiveUpOldSnapshots();

std::span<const SessionPointer> AllSessions(); // in the order of their logins
SessionPointer FindSession(std::int32_t id);
SessionPointer FindSessionByUser(std::string_view name); // finds it by the workstation's name or the user's code
void TellNamesakes(ClientSession &session);              // call this when a user has logged in
str255 SessionListLine(const ClientSession &session);    // `Anna Berg  @10.0.0.7(12)`: user, address and session id
SessionPointer ServedSession(); // session of the request that is being answered; null for a text command
