// Whose work is being done: the user at this program, or a client that it serves.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "registers/AccessVc.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

// What the program is to its database. In every mode but `client` the file is open here.
enum class RunMode : std::int16_t { local = 0, standalone = 1, server = 2, client = 3 };
extern RunMode runMode;
inline bool IsClient() { return runMode == RunMode::client; }

// Everybody who has logged in has one. The login check fills in the user; locks and cursors carry the id.
struct Session {
  std::int32_t id = 0;
  bool served = false;      // a client's session, while its request runs here
  bool sameMachine = false; // that client runs on the machine of the database
  Str<5> user;              // code in the users register, empty before the login and in a company without users
  str255 userName;
  Str<20> documentCode; // what new documents name as salesman or contact
  Str<10> documentCode2;
  std::map<Register, std::int32_t> firstNumbers; // where the user's own documents begin to count
  std::vector<AccessVc::Row> rights;             // of his access group; none: he may do everything
};

// The session in force, never none: without a served client it is the program's own.
Session &CurrentSession();
// The server puts a client's session in force for the length of a request.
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

// Passes the answer on, and tells the user when it is no: `if (!HasRight(MayRunReport(6))) return;`
bool HasRight(bool may);

// Who gets what is said to the user in place of his screen, when somebody does: the reply to a client, while its request
// runs. Tests read the messages here.
using MessageReceiver = std::function<void(int number, std::string_view text)>;
extern MessageReceiver messageReceiver;

// In a client: requests that wait for the server's answer. The user can start nothing meanwhile.
extern int requestsUnderWay;
