// The window that lists who is logged in.
#include "classes/system.h"
#include "database/network/sessions.h"
#include "ledger/door.h"
#include "support/windows.h"
#include "windows/frame/commands.h"
#include "windows/window/windowrecord.h"

#include <gtest/gtest.h>

namespace {

struct Silent : Connection {
  Silent() : Connection(framing) {}
  void receive(std::string_view) override {}
  static constexpr Framing framing{};
};
std::int32_t LogIn(const std::string &name) { return BeginSession(std::make_shared<Silent>(), name, 1)->work.id; }

} // namespace

TEST(SessionWindow, EndsTheSelectedSessionWhateverItCallsItself) {
  OpenWindows windows;
  AddWindowRules(SessionWindowRules());
  const std::int32_t honest = LogIn("desk");
  const std::int32_t sly = LogIn("(" + std::to_string(honest) + ")");
  const Window window = OpenWindowOfClass(SessionPickClass);
  windows.screen.windows.selectLine(WindowAt(window).listBox, 1);
  windows.screen.dialogs.answers = {desk::Answer::no, desk::Answer::yes};
  TellMenuItem(window, 1);
  EXPECT_TRUE(FindSession(sly));
  TellMenuItem(window, 1);
  EXPECT_TRUE(FindSession(honest));
  EXPECT_FALSE(FindSession(sly));
  EXPECT_EQ(windows.screen.windows.control(WindowAt(window).listBox).lines.size(), 1u);
  EndSession(honest);
}
