// The order in which events arrive, while the program works, waits or asks the user.
#include "desk/screen.h"

#include <QMessageBox>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace desk {
namespace {

using LoopTest = Screened;

TEST_F(LoopTest, TimedWaitEndsAtItsTimeWithoutAnyMessage) {
  const long start = desktop.machine.milliseconds();
  EXPECT_FALSE(loop.wait([] { return false; }, 150));
  EXPECT_GE(desktop.machine.milliseconds(), start + 150);
  EXPECT_LT(desktop.machine.milliseconds(), start + 1000); // a busy machine may take longer than 150 ms
  EXPECT_TRUE(loop.wait([] { return true; }, 0));
}

// While a server handles a request, it may ask its client something on the same connection, and wait for the answer.
TEST_F(LoopTest, WaitInsideASocketEventReceivesTheNextBytesOfThatSocket) {
  std::string error, got;
  Network &network = desktop.network;
  const SocketId listener = network.listen(0, error);
  ASSERT_TRUE(listener) << error;
  const SocketId client = network.connect("127.0.0.1", network.port(listener), error);
  ASSERT_TRUE(client) << error;
  SocketId server = 0;
  bool answered = false, inTime = true;
  onEvent = [&](const Event &event) {
    const auto *news = std::get_if<SocketEvent>(&event);
    if (!news) return;
    if (news->news == SocketNews::arrived) server = network.accept(listener);
    if (news->news != SocketNews::readable) return;
    const std::string data = network.read(news->socket, 100);
    got += data;
    if (news->socket == client) {
      network.write(client, "answer");
    } else if (data == "request") {
      network.write(server, "question");
      inTime = loop.wait([&] { return got.ends_with("answer"); }, 2000);
      answered = true;
    }
  };
  network.write(client, "request");
  loop.run([&] { return answered; });
  EXPECT_TRUE(inTime);
  EXPECT_EQ(got, "requestquestionanswer");
  for (const SocketId socket : {client, server, listener}) network.close(socket);
}

// If the other machine has vanished, the system by default sends the data again for 15 minutes before it reports an
// error.
TEST_F(LoopTest, BothEndsNoticeAVanishedPeerWithinTwoMinutes) {
  std::string error;
  Network &network = desktop.network;
  const SocketId listener = network.listen(0, error);
  ASSERT_TRUE(network.connect("127.0.0.1", network.port(listener), error)) << error;
  SocketId accepted = 0;
  while (!accepted) accepted = network.accept(listener);
  int connections = 0;
  for (int descriptor = 0; descriptor < 1000; descriptor++) {
    sockaddr_in peer{};
    socklen_t size = sizeof peer;
    if (getpeername(descriptor, reinterpret_cast<sockaddr *>(&peer), &size) != 0 || peer.sin_family != AF_INET)
      continue;
    unsigned patience = 0;
    size = sizeof patience;
    getsockopt(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &patience, &size);
    EXPECT_TRUE(patience > 0 && patience < 120000) << patience;
    connections++;
  }
  EXPECT_EQ(connections, 2);
}

TEST_F(LoopTest, EscapeEndsALongJobAndNobodyElseSeesIt) {
  const WindowId window = openWindow();
  EXPECT_FALSE(loop.poll());
  QTest::keyClick(&area(window), Qt::Key_A);
  QTest::keyClick(&area(window), Qt::Key_Escape);
  QTest::mouseClick(&area(window), Qt::LeftButton, {}, {5, 6});
  QTest::qSleep(30); // poll() looks at the queue only fifty times a second
  EXPECT_TRUE(loop.poll());
  QTest::qSleep(30);
  EXPECT_FALSE(loop.poll());
  EXPECT_EQ(told, (std::vector<std::string>{"press 5,6", "release 5,6"})); // clicks are reported at once ...
  EXPECT_TRUE(previewed.empty());
  happen();
  EXPECT_EQ(previewed,
            (std::vector<std::string>{"KeyDown character A", "Typed 97"})); // ... keys when the program previews them
}

TEST_F(LoopTest, ManyChangesAreToldOnce) {
  const WindowId window = openWindow();
  for (int i = 0; i < 5; i++) windows.askRepaint(window);
  for (int i = 0; i < 5; i++)
    area(window).window()->resize(900 + i, 700), windows.setState(window, WindowState::maximised);
  happen();
  EXPECT_EQ(count<Repaint>(), 1 + 2); // one for the window, and one for each of the two bars
}

TEST_F(LoopTest, QuestionGoesOnWithSocketsAndRepaintsButWithoutPreview) {
  const WindowId window = openWindow();
  int step = 0;
  onEvent = [&](const Event &event) {
    if (!std::holds_alternative<Repaint>(event)) return;
    QWidget *box = QApplication::activeModalWidget();
    ASSERT_TRUE(box);
    if (step++ == 0) { // the first repaint asks for another, and both come while the box is open
      windows.askRepaint(window);
      return;
    }
    static_cast<QMessageBox *>(box)->button(QMessageBox::No)->click();
  };
  windows.askRepaint(window);
  EXPECT_EQ(desktop.dialogs.ask("Store?", Answer::yes), Answer::no);
  EXPECT_EQ(step, 2);
  EXPECT_TRUE(previewed.empty());

  onEvent = [&](const Event &) { QApplication::activeModalWidget()->close(); };
  windows.askRepaint(window);
  EXPECT_EQ(desktop.dialogs.ask("Store?", Answer::yes), Answer::cancel);
}

TEST_F(LoopTest, ProgramMayCloseTheWindowThatItIsToldAbout) {
  const WindowId first = openWindow(), second = openWindow();
  const WindowId popup = windows.open({WindowKind::popup, {20, 90, 80, 140}, 0, false, true, {}, second});
  happen();
  events.clear();
  onEvent = [&](const Event &event) {
    if (std::holds_alternative<CloseAsked>(event)) windows.close(second);
  };
  area(second).parentWidget()->close(); // as if the user clicked on the cross
  QTest::mouseClick(&area(second), Qt::LeftButton);
  happen();
  EXPECT_EQ(count<Mouse>(), 0); // clicks on a closed window are dropped
  EXPECT_EQ(windows.current(), first);
  EXPECT_TRUE(windows.client(popup) == Box{}); // closed together with its owner
  ASSERT_EQ(count<Activated>(), 1);
  for (const Event &event : events)
    if (const auto *activated = std::get_if<Activated>(&event)) {
      EXPECT_EQ(activated->window, first);
    }
}

} // namespace
} // namespace desk
