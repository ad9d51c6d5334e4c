// The desktops without a screen have to behave as the one with a screen does, or tests prove nothing.
#include "support/desktop.h"
#include "desk/screenless/server_desktop.h"

#include <gtest/gtest.h>

#include <csignal>

using namespace desk;

namespace {

struct Recorder : Program {
  // The empty default lets an event pass that comes before a test has set `does`; calling an empty
  // std::function would throw.
  std::function<void(const Event &)> does = [](const Event &) {};
  bool preview(const Event &) override { return false; }
  void handle(const Event &event) override { does(event); }
  void settled() override {}
  bool mayEndSession() override { return true; }
};

} // namespace

// Runs each test twice: with simulated sockets in memory, and with real ones.
template <class Screen> struct EitherNetwork : testing::Test {
  Screen screen;
  Recorder program;
  EitherNetwork() { screen.loop.serve(&program); }
};
using Screens = testing::Types<SimulatedDesktop, ServerDesktop>;
TYPED_TEST_SUITE(EitherNetwork, Screens);

TYPED_TEST(EitherNetwork, CarryAllBytesAndThenTellTheEnd) {
  auto &screen = this->screen;
  auto &program = this->program;
  std::string error, sent(20'000'000, ' '), received;
  // Each byte depends on its place, with 0 at 15, 1 at 16 and 39 at 100, so bytes that arrive in
  // the wrong order are likely to show in the comparison.
  for (std::size_t i = 0; i < sent.size(); i++) sent[i] = static_cast<char>(i * i >> 8);
  // Port 0 leaves the choice of a free port to the network. A second listener on the chosen port
  // must get 0 and an error text.
  const SocketId listener = screen.network.listen(0, error);
  const int port = screen.network.port(listener);
  EXPECT_EQ(screen.network.listen(port, error), 0);
  EXPECT_NE(error, "");
  const SocketId client = screen.network.connect("localhost", port, error);
  ASSERT_TRUE(client);
  std::string_view rest = sent;
  SocketId served = 0;
  bool closed = false, wasFull = false;
  // Writes until the network takes nothing more. `rest` then keeps what is unsent, and the next
  // `writable` event calls this again. The client is closed as soon as its last byte is taken, so
  // bytes still under way have to arrive before `closed` does.
  const auto send = [&] {
    while (!rest.empty()) {
      const long taken = screen.network.write(client, rest);
      ASSERT_GE(taken, 0);
      rest.remove_prefix(static_cast<std::size_t>(taken));
      if (taken == 0) {
        wasFull = true;
        return;
      }
    }
    screen.network.close(client);
  };
  program.does = [&](const Event &event) {
    const auto &news = std::get<SocketEvent>(event);
    // Events of the connecting side carry port 0, those of the listener and of the accepted socket
    // carry the listening port.
    EXPECT_EQ(news.port, news.socket == client ? 0 : port);
    if (news.news == SocketNews::arrived) served = screen.network.accept(listener);
    // At most 10000 bytes are taken for each event, so the 20000000 bytes need at least 2000 of
    // them: `readable` has to come again while bytes are left.
    if (news.news == SocketNews::readable) received += screen.network.read(news.socket, 10000);
    if (news.news == SocketNews::writable) send();
    if (news.news == SocketNews::closed) closed = true;
  };
  send();
  ASSERT_TRUE(screen.loop.wait([&] { return closed; }, 20000));
  // If each write had been taken at once, the way through `writable` would not have been tested.
  EXPECT_TRUE(wasFull);
  EXPECT_EQ(received, sent);
  // A real socket may still take some bytes after the other side has closed, so this writes until
  // the failure shows as a negative result.
  while (served && screen.network.write(served, "x") >= 0) {
  }
  screen.network.close(served);
  EXPECT_EQ(screen.network.read(served, 10), "");
}

// While a server handles a request, it may wait for an acknowledgement on the same connection.
TYPED_TEST(EitherNetwork, NestedWaitReceivesTheNextBytesOfItsSocket) {
  auto &screen = this->screen;
  auto &program = this->program;
  std::string error, atServer, atClient;
  const SocketId listener = screen.network.listen(0, error);
  const SocketId client = screen.network.connect("127.0.0.1", screen.network.port(listener), error);
  bool served = false, inside = false;
  program.does = [&](const Event &event) {
    const auto &news = std::get<SocketEvent>(event);
    if (news.news == SocketNews::arrived) screen.network.accept(listener);
    if (news.news != SocketNews::readable) return;
    if (news.socket == client) {
      atClient += screen.network.read(client, 100);
      screen.network.write(client, "ack");
      return;
    }
    atServer += screen.network.read(news.socket, 100);
    // The first call finds false and goes on to wait. The call for "ack" runs inside that wait,
    // finds true and only adds its bytes; without this it would send another chunk and wait once
    // more.
    if (std::exchange(inside, true)) return;
    screen.network.write(news.socket, "chunk");
    // The loop runs here inside a handler: the client gets "chunk" and answers "ack", and this
    // socket becomes readable again before its first event is done.
    served = screen.loop.wait([&] { return atServer == "requestack"; }, 5000);
  };
  screen.network.write(client, "request");
  EXPECT_TRUE(screen.loop.wait([&] { return served; }, 10000));
  EXPECT_EQ(atClient, "chunk");
}

// The condition never holds, so only the limit of 30 milliseconds can end the wait, and the result
// is false.
TYPED_TEST(EitherNetwork, TimedWaitEndsAtItsTimeThoughNothingHappens) {
  const long before = this->screen.machine.milliseconds();
  EXPECT_FALSE(this->screen.loop.wait([] { return false; }, 30));
  EXPECT_GE(this->screen.machine.milliseconds(), before + 30);
}

TEST(ServerDesktop, AskedToEndItClosesTheFrame) {
  // A terminal that is closed sends SIGHUP twice.
  for (const std::vector<int> &signals : {std::vector{SIGTERM}, {SIGHUP, SIGHUP}}) {
    ServerDesktop server;
    Recorder program;
    server.loop.serve(&program);
    program.does = [&](const Event &event) {
      EXPECT_EQ(std::get<CloseAsked>(event).window, frame);
      server.loop.quit();
    };
    // The signals come before the loop runs, so the request must be kept until then, and a second
    // SIGHUP must not kill the process.
    for (const int signal : signals) std::raise(signal);
    server.loop.run([] { return false; });
    EXPECT_TRUE(server.loop.ended());
  }
}

TEST(SimulatedDesktop, ShowsWhatAPersonWouldSee) {
  ScreenlessSurface surface(100, 60, true);
  const Font font{"Sans", 12};
  surface.text({10, 10}, "old", font, Colour::black, {});
  surface.text({10, 30}, "stays", font, Colour::black, {});
  // The white ground covers "old" at the same place, so only the new text can be read there.
  surface.text({10, 10}, "newer", font, Colour::black, Colour::white);
  EXPECT_EQ(surface.reading(), "newer\nstays");
  // Everything moves up by 20: "newer" goes from 10 to -10 and is lost, "stays" from 30 to 10,
  // where the grey box then covers it.
  surface.scroll({0, 0, 100, 60}, -20);
  EXPECT_EQ(surface.reading(), "stays");
  surface.fill({0, 0, 100, 30}, Colour::grey);
  // Inverting takes each part from 0xFF, so 0x80 becomes 0x7F. The box covers one pixel, as right
  // and bottom edges are outside: row 29 is grey, row 30 still white.
  surface.invert({0, 0, 1, 1});
  EXPECT_EQ(surface.reading(), "");
  EXPECT_EQ(surface.pixel(0, 0), 0x7F7F7Fu);
  EXPECT_EQ(surface.pixel(99, 29), 0x808080u);
  EXPECT_EQ(surface.pixel(99, 30), 0xFFFFFFu);
}

TEST(SimulatedDesktop, TypesIntoTheOpenEditor) {
  TestDesktop screen;
  Recorder program;
  screen.loop.serve(&program);
  const WindowId window = screen.windows.open({.place = {0, 0, 200, 100}});
  const ControlId editor = screen.windows.addEditor(window, {0, 0, 50, 14}, {"Sans", 12}, false);
  screen.windows.setText(editor, "1200");
  // An end of -1 selects the whole text, so "957" replaces "1200". Backspace leaves "95", and the
  // 0 typed after one step to the left gives "905".
  screen.windows.select(editor, 0, -1);
  screen.windows.focus(editor);
  screen.type("957");
  screen.backspace();
  screen.press(Key::left);
  screen.type("0");
  EXPECT_EQ(screen.windows.text(editor), "905");
}

TEST(SimulatedDesktop, EscapeBreaksAJobAndRepaintsWaitForItsEnd) {
  TestDesktop screen;
  Recorder program;
  screen.loop.serve(&program);
  int commands = 0, repaints = 0;
  program.does = [&](const Event &event) {
    commands += std::holds_alternative<Command>(event);
    repaints += std::holds_alternative<Repaint>(event);
    EXPECT_FALSE(std::holds_alternative<Typed>(event));
  };
  const WindowId window = screen.windows.open({.place = {0, 0, 200, 100}});
  screen.windows.askRepaint(window);
  screen.loop.handleWaiting();
  EXPECT_EQ(repaints, 1);
  screen.windows.askRepaint(window);
  // Escape arrives as a key and as the character 27. Both must be used up by polling, as the
  // handler fails on any `Typed`.
  for (const Event &event : {Event(Command{1}), Event(KeyDown{window, Key::escape}), Event(Typed{window, 27})})
    screen.loop.post(event);
  // The first poll reports Escape, the second finds it gone. The command has been handled by then,
  // but the repaint is held back until `handleWaiting`, since a job that polls may be in the
  // middle of its work.
  EXPECT_TRUE(screen.loop.poll());
  EXPECT_FALSE(screen.loop.poll());
  EXPECT_EQ(std::pair(commands, repaints), std::pair(1, 1));
  screen.loop.handleWaiting();
  EXPECT_EQ(std::pair(commands, repaints), std::pair(1, 2));
}
