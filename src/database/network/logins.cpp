#include "database/network/logins.h"

#include "core/services.h"

#include <algorithm>
#include <deque>
#include <map>

namespace {

// Pauses after a refused login, and how long it is remembered, in milliseconds.
constexpr long PauseOfAddress = 1000, PauseOfAll = 250, Remembered = 60000;

std::map<std::string, long> refusedAt; // for each address: the time of its latest refused login
long latestRefusal = 0, othersUntil = 0;
std::deque<std::shared_ptr<Connection>> line;

bool WasRefusedWithin(long time, const std::string &address) {
  const auto refused = refusedAt.find(address);
  return refused != refusedAt.end() && desktop->machine.milliseconds() - refused->second < time;
}

bool MayTry(const std::string &address) {
  if (!WasRefusedWithin(Remembered, address)) return true;
  return desktop->machine.milliseconds() - latestRefusal >= PauseOfAll && !WasRefusedWithin(PauseOfAddress, address);
}

} // namespace

bool IsTurnToLogIn(Connection &connection) {
  const auto self = connection.shared_from_this();
  std::erase_if(line, [](const auto &waiting) { return !waiting->isOpen(); });
  if (std::ranges::find(line, self) == line.end()) line.push_back(self);
  if (desktop->machine.milliseconds() < othersUntil) return false;
  const auto next = std::ranges::find_if(line, [](const auto &waiting) { return MayTry(waiting->peerAddress()); });
  if (next == line.end() || *next != self) return false;
  line.erase(next);
  return true;
}

void NoteLogin(const std::string &address, long milliseconds, bool refused) {
  othersUntil = desktop->machine.milliseconds() + 2 * milliseconds;
  if (!refused) return;
  latestRefusal = desktop->machine.milliseconds();
  std::erase_if(refusedAt, [](const auto &refused) { return latestRefusal - refused.second >= Remembered; });
  refusedAt[address] = latestRefusal;
}

void ForgetRefusedLogins() {
  refusedAt.clear();
  line.clear();
  othersUntil = 0;
}
