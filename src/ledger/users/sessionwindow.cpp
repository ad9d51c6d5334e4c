// The window that lists who is logged in at the server, and ends a session.
#include "classes/system.h"
#include "core/services.h"
#include "database/network/sessions.h"
#include "ledger/door.h"
#include "ledger/typing/picklists.h"
#include "texts/Sharing.h"
#include "windows/lists/choices.h"

#include <algorithm>

namespace {

// The server puts the number of the session in brackets at the end of its line. The last bracket is used, since the
// name of a workstation may have brackets, too.
std::vector<Choice> Sessions() {
  std::vector<Choice> sessions;
  for (const str255 &line : PickList(PickKind::sessions, {})) {
    const std::size_t bracket = line.view().rfind('(');
    sessions.push_back({line.str().substr(bracket + 1, line.size() - bracket - 2), line.str().substr(0, bracket)});
  }
  return sessions;
}

void FillSessions(Window window, WithoutRecord &) { FillChoices(window, Sessions()); }

// Asks the user first. The list may have selected this session by itself, and its user may be in the middle of an
// order.
void EndSelectedSession(Window window, WithoutRecord &none, int) {
  const auto sessions = Sessions();
  const auto chosen = std::ranges::find(sessions, ChosenCode(window).value_or(""), &Choice::code);
  if (chosen != sessions.end()) {
    const std::string question = GetLangText(texts::Sharing::EndSessionOf).str() + chosen->name;
    if (M4AskYesNoCancel(question, desk::Answer::no) != desk::Answer::yes) return;
    EndSessionById(TextToInt(chosen->code));
  }
  FillSessions(window, none);
}

} // namespace

std::span<const WindowRules> SessionWindowRules() {
  static const WindowRules rules[] = {WindowRulesFor<WithoutRecord>{
      .windowClass = SessionPickClass, .afterOpen = FillSessions, .menuItem = EndSelectedSession}};
  return rules;
}
