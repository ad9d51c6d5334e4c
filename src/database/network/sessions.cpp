#include "database/network/sessions.h"

#include "blocks/PrintersBlock.h"
#include "core/services.h"
#include "core/strangers.h"
#include "database/engine/engine.h"
#include "database/network/upload.h"
#include "database/records/database.h"
#include "database/records/locks.h"
#include "database/records/needs.h"
#include "database/records/records.h"
#include "texts/Log.h"

#include <algorithm>

namespace {

std::vector<SessionPointer> sessions;
std::int32_t lastId = 0;

template <class Matches> SessionPointer First(Matches matches) {
  const auto found = std::ranges::find_if(sessions, matches);
  return found == sessions.end() ? nullptr : *found;
}

} // namespace

// Releases the locks on records once more: a job may still have run, and locked records, after the client had gone.
ClientSession::~ClientSession() {
  ReleaseSessionLocks(work.id);
  if (snapshot) D4ReleaseServerView(snapshot);
}

std::int32_t NewSessionId() { return ++lastId; }

// Returns false if the server is full. One place is reserved for a client on the server's own machine, such as a backup
// at night.
static bool HasPlaceFor(const Connection &connection) {
  const auto isHere = [](const SessionPointer &session) { return session->work.sameMachine; };
  const bool usesOwn = connection.fromThisMachine() || std::ranges::any_of(sessions, isHere);
  return sessions.size() < MostSessions + usesOwn;
}

SessionPointer BeginSession(std::shared_ptr<Connection> connection, std::string_view name, std::int16_t platformCode) {
  if (!HasPlaceFor(*connection)) return nullptr;
  const auto session = std::make_shared<ClientSession>(connection);
  session->work = {.id = NewSessionId(), .served = true, .sameMachine = connection->fromThisMachine()};
  session->name = UpcasePStr(name);
  session->platformCode = platformCode;
  sessions.push_back(session);
  M4LogStranger(texts::Log::WorkstationConnected, "@" + session->name.str());
  return session;
}

void EndSession(std::int32_t id) {
  ReleaseSessionLocks(id);
  const SessionPointer session = FindSession(id);
  if (!session) return;
  std::erase(sessions, session);
  session->outbox.abandon();
  DiscardUpload(id);
  const ServeSession inHisName(session->work);
  (session->userAccepted ? M4Log : M4LogStranger)(texts::Log::LoggedOut, "@" + session->name.str());
}

bool IsTooMuchForSnapshot(std::int64_t grown) {
  constexpr std::int64_t most = 32 << 20;
  // a snapshot may make the file grow by 32 MB, but at most by half of the free disk space
  return grown > std::min<std::int64_t>(most, desktop->machine.freeKilobytes(DatabaseFolder()) * 512);
}

void GiveUpOldSnapshots() {
  for (const SessionPointer &session : sessions) {
    if (!session->snapshot || !IsTooMuchForSnapshot(D4FileSize() - session->sizeAtSnapshot)) continue;
    D4ReleaseServerView(std::exchange(session->snapshot, nullptr));
    session->lostSnapshot = true;
  }
}

std::span<const SessionPointer> AllSessions() { return sessions; }
int CountSessions() {
  return static_cast<int>(std::ranges::count_if(sessions, [](const auto &session) { return session->userAccepted; }));
}

SessionPointer FindSession(std::int32_t id) {
  return First([&](const SessionPointer &session) { return session->work.id == id; });
}

SessionPointer FindSessionByUser(std::string_view name) {
  if (name.empty()) return nullptr; // no name: the report is printed at the user's own workstation
  const auto isMeant = [wanted = UpcasePStr(name)](const SessionPointer &session) {
    return session->userAccepted && (session->name == wanted.view() || session->work.user == wanted.view());
  };
  // If the user is logged in at several workstations, prefers the one at which he has started the report.
  const SessionPointer own = ServedSession();
  return own && isMeant(own) ? own : First(isMeant);
}

// Called when a user has logged in. The settings "Printers" can send reports to a workstation by its name. If another
// workstation has the same name, both users get a message when the server answers their next request.
void TellNamesakes(ClientSession &session) {
  const auto isPrinter = [&](const PrintersBlock &printer) {
    return UpcasePStr(printer.UserName) == session.name.view();
  };
  if (session.name.empty() || std::ranges::none_of(SettingsRows<PrintersBlock>(), isPrinter)) return;
  for (const SessionPointer &other : sessions)
    if (other->userAccepted && other->name == session.name && other.get() != &session)
      other->hasNamesake = session.hasNamesake = true;
}

SessionPointer ServedSession() { return FindSession(CurrentSession().id); }

str255 SessionListLine(const ClientSession &session) {
  const std::string mark = session.work.id == CurrentSession().id ? "+ @" : "  @";
  return session.work.userName.str() + mark + session.name.str() + "(" + std::to_string(session.work.id) + ")";
}
