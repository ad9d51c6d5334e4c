// The first and the last request of a client: it connects its workstation to the server, and disconnects it.
#pragma once

#include "database/network/headers.h"
#include "database/network/sessions.h"
#include "definitions/convert.h"
#include "definitions/language.h"

// This request has no serve() function: server.cpp answers it, as there is no session yet.
struct WorkstationLogin {
  static constexpr auto code = RequestCode::login;
  Str<20> name;
  std::int16_t platformCode = 0;
  std::int16_t databaseCode = 0; // byte order of the database file and of all later messages
  std::int32_t session = 0;
  std::int16_t country = 0, version = Language::currentVersion;
  // Checksum of the server's field definitions. Empty if the client has not asked for it (layouts.h).
  Str<30> layout;

  void body(auto &wire) { wire(name, platformCode); }
  void reply(auto &wire) { wire(databaseCode, session, country, version, layout); }
};

struct WorkstationLogout {
  static constexpr auto code = RequestCode::logout;
  std::int32_t session = 0;

  void body(auto &wire) { wire(session); }
  bool allowed() { return session == CurrentSession().id; }
  void serve() { EndSession(session); }
};
