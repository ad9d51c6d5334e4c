// The window of a server, in which a user sees the connected clients and can end their sessions.
#include "core/userbreak.h"
#include "database/network/requests.h"
#include "database/network/textport.h"
#include "database/network/workstation.h"
#include "output/report.h"
#include "output/runs.h"
#include "support/journey.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Runs a server and its window without a screen on a simulated network, and acts both as a client
// and as the user at that window. connect() and send() put requests on the network, while list()
// and figures() read what the window shows at that moment. The steps given to work() share the
// first step's socket, so their order matters.
class ServerWindow : public Journey {
protected:
  static constexpr int port = 1234; // of the simulated network

  desk::SocketId connect(int to) {
    std::string error;
    return screen.network.connect("127.0.0.1", to, error);
  }
  void send(desk::SocketId socket, std::int32_t session, RequestCode code, const auto &...items) {
    MessageWriter body;
    body(items...);
    screen.network.write(socket, RequestMessage({session, code}, body));
  }
  desk::ScreenlessControl &list() {
    return *screen.windows.find(screen.windows.current(), desk::ScreenlessControl::list);
  }
  std::string figures() { return screen.windows.window(screen.windows.current()).surface.reading(); }
};
INSTANTIATE_TEST_SUITE_P(, ServerWindow, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(ServerWindow, ListsSessionsAndEndsOneAlsoInTheMiddleOfItsReport) {
  makeDemo();
  screen.folder.write("MOTCP.INI", "setuptcp\n\n\n1234\n2\n\n");
  std::string duringReport;
  const ::Run endless[] = {{1001, [&](RcVc &) {
                              Report report("Endless");
                              duringReport = figures();
                              // Row 0 is the workstation that asked for this report, so the posted
                              // command ends the very session whose job is running.
                              list().selected = 0;
                              screen.loop.post(desk::Command{screen.menus.commandOf("End session")});
                              // The limit of 100 polls lets the test fail at the next line, where
                              // it would hang if the break never came.
                              for (int polls = 0; polls < 100 && !PollUserBreak();) polls++;
                              EXPECT_TRUE(userBreak);
                            }}};
  reports.add(endless);
  desk::SocketId workstation = 0;
  work({
      [&] {
        workstation = connect(port);
        send(workstation, 0, RequestCode::login, "HERE", std::int16_t{1});
        // This connection gives the second row of the list, the one for text commands.
        connect(port + EvalPortOffset);
      },
      [&] {
        std::int32_t session = 0;
        // The two reads depend on their order: after 18 bytes come the four of the id, which later
        // requests have to carry.
        screen.network.read(workstation, 18); // skips the reply up to the session's id
        MessageReader(screen.network.read(workstation, 4))(session);
        send(workstation, session, RequestCode::userLogin, "demo", "demo");
        screen.loop.handleWaiting();
        EXPECT_THAT(list().lines,
                    ElementsAre(StartsWith("Eva Demosson, workstation 127.0.0.1"), StartsWith("text commands from")));
        EXPECT_THAT(figures(),
                    HasSubstr("DB Master count:  0\nLatest event:  DEMO: Logged in Eva Demosson\nSessions:  2"));
        send(workstation, session, RequestCode::report, "", RcVc{.Media = Medium::window, .rn = 1001});
      },
      [&] {
        EXPECT_THAT(duringReport, HasSubstr("DB Master count:  1"));
        EXPECT_THAT(figures(), HasSubstr("DB Master count:  0"));
        EXPECT_THAT(list().lines, ElementsAre(StartsWith("text commands from")));
        // With the workstation gone, the text connection has moved up from row 1 to row 0.
        list().selected = 0;
        screen.choose("End session");
        EXPECT_THAT(list().lines, IsEmpty());
      },
  });
}

} // namespace
