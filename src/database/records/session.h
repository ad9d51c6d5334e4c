// Each user who is logged in has a session. CurrentSession() is that of the user for whom the program works at the
// moment: the user at this program, or a client that it serves.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "registers/AccessVc.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

// A `server` has the database open for other programs, its clients. A `client` asks a server. In a `standalone`
// program, a user works with the database, while clients can use it, too. In a `local` program, there are no clients.
enum class RunMode : std::int16_t { local = 0, standalone = 1, server = 2, client = 3 };
extern RunMode runMode;
inline bool IsClient() { return runMode == RunMode::client; }

// A user who is logged in, with his rights. Locks and cursors carry the session's id.
struct Session {
  std::int32_t id = 0;
  bool served = false;      // a client of this server has the session
  bool sameMachine = false; // the client runs on the same machine as this program
  Str<5> user;              // code in the users register, empty before the login and in a company without users
  str255 userName;
  Str<20> documentCode; // goes into the field `OurContact` of new documents
  Str<10> documentCode2;
  std::map<Register, std::int32_t> firstNumbers; // by register: where the numbers of this user's documents begin
  std::vector<AccessVc::Row> rights;             // of the user's access group; empty: he may do everything
};

// The session of the client that is being served, else that of the user at this program.
Session &CurrentSession();
// While an object of this class exists, `session` is the current session. The server uses this for the length of a
// client's request.
class ServeSession {
public:
  explicit ServeSession(Session &session);
  ~ServeSession();
  ServeSession(const ServeSession &) = delete;
  ServeSession &operator=(const ServeSession &) = delete;

private:
  Session *before_;
};
inline bool ServingClient() { return CurrentSession().served; }

// Returns `may`, and shows a message if it is false: `if (!HasRight(MayRunReport(6))) return;`
bool HasRight(bool may);

// If set, this function gets the messages that would be shown on the screen. While the server handles a client's
// request, it collects them for the reply. Tests read the messages with it.
using MessageReceiver = std::function<void(int number, std::string_view text)>;
extern MessageReceiver messageReceiver;

// In a client: how many requests wait for the server's reply. The user can start nothing meanwhile.
extern int requestsUnderWay;
