// The small requests that are about the server and its sessions.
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

// After this request, all reads of the session see the database as it is now, whatever others store.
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
    if (FindSession(session)) EndSession(session); // the server's own session is not found here, and keeps its locks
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
