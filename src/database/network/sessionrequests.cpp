// Small requests about the server itself and the workstations that are logged in.
#include "core/services.h"
#include "database/engine/engine.h"
#include "database/network/door.h"
#include "database/network/needs.h"
#include "database/network/sessions.h"
#include "database/network/workstation.h"

namespace {

struct Version {
  static constexpr auto code = RequestCode::version;
  std::int32_t version = Language::currentVersion;

  void body(auto &) {}
  void reply(auto &wire) { wire(version); }
  void serve() {}
};

struct Beep {
  static constexpr auto code = RequestCode::beep;

  void body(auto &) {}
  void serve() { desktop->machine.beep(); }
};

// From this request on, the client reads the database as it is now, even if others change records.
struct TakeSnapshot {
  static constexpr auto code = RequestCode::takeSnapshot;

  void body(auto &) {}
  void serve() {
    ClientSession &session = *ServedSession();
    D4ReleaseServerView(std::exchange(session.snapshot, D4LockServerView()));
    session.sizeAtSnapshot = D4FileSize();
    session.lostSnapshot = false;
  }
};

struct ReleaseSnapshot {
  static constexpr auto code = RequestCode::releaseSnapshot;

  void body(auto &) {}
  void serve() { D4ReleaseServerView(std::exchange(ServedSession()->snapshot, nullptr)); }
};

struct EndAnySession {
  static constexpr auto code = RequestCode::endSession;
  std::int32_t session = 0;

  void body(auto &wire) { wire(session); }
  bool allowed() { return MayEndSessions(); }
  void serve() {
    // FindSession finds only the sessions of clients. That of the server's own screen must not end, as it would lose
    // its locks.
    if (FindSession(session)) EndSession(session);
  }
};

} // namespace

void EndSessionById(std::int32_t id) {
  EndAnySession call{id};
  Perform(call);
}

std::span<const Request> SessionRequests() {
  static constexpr Request requests[] = {RequestOf<Version>,           RequestOf<Beep>,
                                         RequestOf<WorkstationLogout>, RequestOf<EndAnySession>,
                                         RequestOf<TakeSnapshot>,      RequestOf<ReleaseSnapshot>};
  return requests;
}
