// The window that lists who is logged in at the server, and ends a session.
#include "classes/system.h"
#include "database/network/sessions.h"
#include "ledger/door.h"
#include "ledger/typing/picklists.h"
#include "windows/lists/choices.h"

namespace {

// The number of a session is kept beside its line. It is what the server has put last: a workstation may call itself
// anything, with brackets too.
void FillSessions(Window window, WithoutRecord &) {
  std::vector<Choice> choices;
  for (const str255 &line : PickList(PickKind::sessions, {})) {
    const std::size_t bracket = line.view().rfind('(');
    choices.push_back({line.str().substr(bracket + 1, line.size() - bracket - 2), line.str().substr(0, bracket)});
  }
  FillChoices(window, choices);
}

void EndSelectedSession(Window window, WithoutRecord &none, int) {
  if (const auto number = ChosenCode(window)) EndSessionById(TextToInt(*number));
  FillSessions(window, none);
}

} // namespace

std::span<const WindowRules> SessionWindowRules() {
  static const WindowRules rules[] = {WindowRulesFor<WithoutRecord>{
      .windowClass = SessionPickClass, .afterOpen = FillSessions, .menuItem = EndSelectedSession}};
  return rules;
}
