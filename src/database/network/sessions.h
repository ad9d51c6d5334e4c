// The workstations that are logged in at this server. A session ends at the logout, or when its connection is closed.
#pragma once

#include "database/network/outbox.h"
#include "database/records/session.h"

#include <span>

struct DVP;

constexpr std::size_t MostSessions = 50;

struct ClientSession {
  Session work; // contains the session's id and, after the login, the user
  Str<20> name; // name of the workstation: its network address, such as 10.0.0.7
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

// Returns 1, 2, 3 and so on. Programs that send text commands (textport.h) get their session ids here, too.
std::int32_t NewSessionId();

SessionPointer BeginSession(std::shared_ptr<Connection> connection, std::string_view name,
                            std::int16_t platformCode); // null if the server is full
// Ends the session, and releases its locks on records. Checks no rights, so only the server itself calls this, for
// example at a logout.
void EndSession(std::int32_t id);
// Lets the user of this program end another user's session. A client asks the server to do this, which checks the
// user's rights.
void EndSessionById(std::int32_t id);

// A snapshot makes the database file grow, because the old data that it shows must be kept. GiveUpOldSnapshots releases
// snapshots for which the file has grown too much.
bool IsTooMuchForSnapshot(std::int64_t grown);
void GiveUpOldSnapshots();

std::span<const SessionPointer> AllSessions(); // in the order of their logins
SessionPointer FindSession(std::int32_t id);
SessionPointer FindSessionByUser(std::string_view name); // finds it by the workstation's name or the user's code
// Call this when a user has logged in. If another workstation has the same name, warns both users: reports could be
// printed at the wrong one.
void TellNamesakes(ClientSession &session);
str255 SessionListLine(const ClientSession &session); // `Anna Berg  @10.0.0.7(12)`: user, address and session id
SessionPointer ServedSession();                       // session whose request is being answered, or null
