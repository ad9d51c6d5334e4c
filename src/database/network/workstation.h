// The login and the logout of a workstation: its first and its last request.
#pragma once

#include "database/network/headers.h"
#include "database/network/sessions.h"
#include "definitions/convert.h"
#include "definitions/language.h"

// The server answers the login in server.cpp, as the requests in the table of requests.h need a session.
struct WorkstationLogin {
  static constexpr auto code = RequestCode::login;
  Str<20> name;
  std::int16_t platformCode = 0;
  std::int16_t databaseCode = 0; // byte order of the database; all later messages have it
  std::int32_t session = 0;
  std::int16_t country = 0, version = Language::currentVersion;
  Str<30> layout; // the mark of the server's layouts, if the client has asked for it (layouts.h)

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
