/*
 * Compares checksums of the fields of client and server. One mark for the whole program serves the
 * login, while registers and settings of scripts are compared one by one, when a client first uses
 * them. IsAtServer() sends the question, keeps the answer and sets the flag that WasRefused()
 * reads and clears.
 */
#include "database/network/layouts.h"

#include "database/engine/firstlayouts.h"
#include "database/network/door.h"
#include "database/network/needs.h"
#include "definitions/layouts.h"
#include "messages/Program.h"
#include "registers/layoutmark.h"

#include <map>

Str<30> OwnLayout() { return std::to_string(compiledLayout); }

bool IsOwnLayout(std::string_view told) {
  return told.empty() ? MarkOf(FirstLayouts) == compiledLayout : told == OwnLayout();
}

// ---- registers and blocks of scripts -------------------------------------------------------------------------------------

namespace {

std::int32_t MarkOfDescription(bool isBlock, std::int16_t number) {
  const BlockDesc *block = isBlock ? FindBlockDesc(number) : nullptr;
  if (isBlock ? !block : DescribeRecord(number).size == 0) return 0;
  Layout layout = isBlock ? LayoutOf(*block) : LayoutOf(DescribeRecord(number));
  layout.ofScript = false; // not part of the checksum
  return static_cast<std::int32_t>(MarkOf(LayoutText(layout)));
}

struct DescriptionMark {
  static constexpr auto code = RequestCode::layout;
  bool isBlock = false;
  std::int16_t number = 0;
  std::int32_t mark = 0; // a checksum of the fields; 0: the server does not have them

  // This does not use registerNumber(), which would call IsAtServer() again without end on a
  // client, and would fail on a server that lacks the register instead of letting it reply 0.
  void body(auto &wire) { wire(isBlock, number); }
  void reply(auto &wire) { wire(mark); }
  void serve() { mark = MarkOfDescription(isBlock, number); }
};

std::map<std::pair<bool, std::int16_t>, bool> answers;
bool refused = false;

} // namespace

bool IsAtServer(bool isBlock, std::int16_t number) {
  // The login has already compared the fields of client and server, except those that a user's script describes.
  if (!IsOfScript(isBlock, number)) return true;
  if (!answers.contains({isBlock, number})) {
    DescriptionMark there{isBlock, number};
    // Without a reply nothing is stored, so the next call asks again.
    if (!AskServer(there)) return false;
    answers[{isBlock, number}] = there.mark == MarkOfDescription(isBlock, number);
    if (!answers[{isBlock, number}]) ShowLangMessage(msg::DatabaseOfOtherVersion);
  }
  refused = !answers[{isBlock, number}];
  return !refused;
}

bool WasRefused() { return std::exchange(refused, false); }
void ForgetAnswersOfServer() { answers.clear(); }

std::span<const Request> LayoutRequests() {
  static constexpr Request requests[] = {RequestOf<DescriptionMark>};
  return requests;
}
