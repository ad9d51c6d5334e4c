#include "database/records/session.h"

#include "core/needs.h"
#include "database/records/needs.h"
#include "database/records/ownsession.h"
#include "messages/Common.h"

#include <utility>

RunMode runMode = RunMode::standalone;
MessageReceiver messageReceiver;
int requestsUnderWay = 0;

namespace {
Session own;
Session *current = &own;
} // namespace

Session &CurrentSession() { return *current; }
Session &OwnSession() { return own; }

ServeSession::ServeSession(Session &session) : before_(std::exchange(current, &session)) {}
ServeSession::~ServeSession() { current = before_; }

bool HasRight(bool may) {
  if (!may) ShowLangMessage(msg::NoRight);
  return may;
}

str255 CurrentUserCode() { return str255(CurrentSession().user); }
bool RunsAsServer() { return runMode == RunMode::server || ServingClient(); }
