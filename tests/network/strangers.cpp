// Clients that have not logged in, and how little they can disturb those that have.
#include "database/network/logins.h"
#include "messages/Common.h"
#include "peer.h"
#include "values/AccessKind.h"
#include "windows/frame/access.h"

#include <gmock/gmock.h>

#include <list>

namespace {

// Clients here run against a simulated clock, so a waiting time can be tested to the millisecond
// without the test really waiting.
class Strangers : public Serving {
protected:
  // The address has to be set before the peer is made and attached. Peers made without an argument
  // share one address, which matters to the tests that count logins or connections for each
  // address.
  Peer &call(std::string address = "10.0.0.9") {
    screen.network.callersAddress = std::move(address);
    return peers.emplace_back(screen, port).attach();
  }
  // Moving the clock is not enough: the network has to be reminded and the loop has to run before
  // an answer that has fallen due can arrive.
  void wait(int milliseconds) {
    screen.machine.sleep(milliseconds);
    screen.network.remindNow();
    screen.loop.handleWaiting();
  }
  static bool isAnswered(Peer &peer) { return peer.receive().result != Reply::none; }

  // A list leaves its elements in place as it grows, so the references that call() has returned
  // stay valid; a vector would move the peers.
  std::list<Peer> peers;
};
INSTANTIATE_TEST_SUITE_P(, Strangers, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(Strangers, WhoGuessWaitForTheirTurnAndHoldUpNobody) {
  Peer &colleague = call().logIn(), &first = call(), &second = call(), &third = call();
  const Reply wrongPassword = first.ask(32, Text("demo") + Text("guess"));
  second.send(second.request(32, Text("none") + Text("guess")));
  third.send(third.request(32, Text("demo") + Text("demo")));
  // The second guess is due 1000 ms after the first, so it is still open at 900 ms and answered at
  // 900 + 100. The third takes another 1000 ms, although its password is right.
  wait(900);
  EXPECT_FALSE(isAnswered(second) || isAnswered(third));
  EXPECT_EQ(colleague.ask(0).result, 0);
  // A login from another address gets through while two are waiting.
  call("10.0.0.10").logIn();

  wait(100);
  const Reply unknownUser = second.receive();
  // Apart from the name, the reply must not differ from that for a wrong password, or it would
  // tell which users exist.
  EXPECT_EQ(unknownUser.items, Text("none") + wrongPassword.items.substr(Text("demo").size()));
  EXPECT_FALSE(isAnswered(third));
  wait(1000);
  EXPECT_TRUE(isAnswered(third));
  EXPECT_TRUE(FindSession(third.session)->userAccepted);
}

TEST_P(Strangers, TakeTurnsAlsoWithTheRightPassword) {
  Peer &first = call("10.0.0.1"), &second = call("10.0.0.2"), &colleague = call().logIn();
  NoteLogin("10.0.0.3", 100, false); // a password was checked for 100 ms, so the next logins have to wait
  // Neither address has failed before, so what they wait for is the time that was spent on
  // checking.
  for (Peer *peer : {&first, &second}) peer->send(peer->request(32, Text("demo") + Text("demo")));
  EXPECT_FALSE(isAnswered(first) || isAnswered(second));
  EXPECT_EQ(colleague.ask(0).result, 0);
  wait(200);
  EXPECT_TRUE(isAnswered(first) && isAnswered(second));
}

TEST_P(Strangers, AreCountedWhenTheyTryWithoutAPassword) {
  Peer &guest = call(), &guesser = call();
  guest.ask(32, Text("") + Text("")); // every client first tries to log in without a user
  // This is answered at once, so the empty login before it did not count. This one does, and makes
  // the guest wait.
  guesser.ask(32, Text("demo") + Text(""));
  guest.send(guest.request(32, Text("demo") + Text("demo")));
  EXPECT_FALSE(isAnswered(guest));
  wait(1000);
  EXPECT_TRUE(isAnswered(guest));
}

TEST_P(Strangers, GiveWayWhenThePortIsFull) {
  Peer &other = call("10.0.0.8"), &user = letIn(call()), &oldest = call(), &next = call();
  while (peers.size() < MostConnections) call();
  call().logIn();
  // The first peer is older but the only one at its address, and the user has logged in, so
  // neither is dropped.
  EXPECT_FALSE(oldest.connected()) << "of the address that has most";
  EXPECT_TRUE(other.connected() && user.connected() && next.connected());
}

TEST_P(Strangers, FromManyAddressesKeepNobodyOut) {
  const auto strangers = [&] {
    for (std::size_t i = 0; i < MostConnections; i++) call("10.0.0." + std::to_string(100 + i));
  };
  strangers();
  Peer &honest = call("10.0.0.1");
  // The port is full again, so somebody has to go for this one.
  call("10.0.0.99");
  EXPECT_TRUE(honest.connected()) << "those who were here before him go first";
  honest.logIn();
}

TEST_P(Strangers, FillNoLog) {
  const auto lines = [&] { return std::ranges::count(screen.folder.read("ovrin.log"), '\n'); };
  const auto before = lines();
  for (int i = 0; i < 500; i++) call().close();
  EXPECT_LT(lines(), before + 100);
  call().logIn();
  EXPECT_THAT(screen.folder.read("ovrin.log"), testing::HasSubstr("who had not logged in: 9"));

  // The log is filled to 10 MB (10 << 20 bytes), so that the next line moves it to the old log and
  // begins a new one.
  screen.folder.write("ovrin.log", std::string(10 << 20, 'x'));
  M4Log(0, "The next line");
  EXPECT_LT(screen.folder.read("ovrin.log").size(), 100u);
  EXPECT_EQ(screen.folder.read("ovrin.old.log").size(), 10u << 20);
}

TEST_P(Strangers, ToImportsUploadNothing) {
  Peer &user = letIn(call());
  // With the rights to all imports in the session, the refusal below cannot come from a missing
  // import right.
  for (const JobEntry &import : TheLanguage().imports)
    FindSession(user.session)
        ->work.rights.push_back({.Kind = AccessKind::fileImport, .Id = static_cast<std::int16_t>(import.number)});
  EXPECT_EQ(user.ask(45, Text("BIG.TXT")).message, msg::NoRight);
  // The data is sent in spite of the refusal, and must not create the upload file next to the
  // database.
  user.ask(46, I32(0) + Bytes("data"));
  EXPECT_FALSE(std::filesystem::exists(DatabasePath().concat(".UPLOAD")));
}

} // namespace
