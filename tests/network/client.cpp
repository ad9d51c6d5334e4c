// The program as a client of a simulated server, which sends the replies that the test has prepared.
#include "database/network/client.h"

#include "blocks/CompanyBlock.h"
#include "blocks/LanguagesBlock.h"
#include "database/network/layouts.h"
#include "database/records/blocks.h"
#include "definitions/layouts.h"
#include "messages/Editing.h"
#include "messages/Program.h"
#include "network/peer.h"
#include "output/runs.h"
#include "registers/UnitVc.h"
#include "support/company.h"
#include "support/fuzz.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/startup.h"

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;

namespace {

std::string ReplyWith(const std::string &items, int result = 0, int message = -1) {
  return "\1\1" + I32(16 + std::ssize(items)) + I16(0) + I16(result) + I16(message) + Text("") + I16(-1) + items;
}

class Client : public testing::Test {
protected:
  struct Script : Connection {
    explicit Script(Client &test) : Connection(RequestFraming), test(test) {}
    void receive(std::string_view message) override {
      test.requests.emplace_back(message);
      if (test.silent) return;
      const std::string reply = test.replies.empty() ? "" : test.replies.front();
      if (!test.replies.empty()) test.replies.pop_front();
      send(reply);
      if (reply.size() < 6 || std::ssize(reply) != ReplyFraming.length(reply)) close();
    }
    Client &test;
  };

  Client() {
    screen.loop.serve(&FrameProgram());
    SetServerAddress("server", Listen(0, [this] { return std::make_shared<Script>(*this); }));
    runMode = RunMode::client;
    logIn();
  }
  ~Client() override {
    shell.quit = true;
    CloseAllSockets();
    runMode = RunMode::standalone;
  }

  bool tryLogIn(int databaseCode, std::string_view layout) {
    shell = {};
    screen.loop.restart();
    replies = {ReplyWith(I16(databaseCode) + I32(7) + I16(5) + I16(3233) + Text(layout))};
    return LoginToServer();
  }
  void logIn(int databaseCode = 1) {
    ASSERT_TRUE(tryLogIn(databaseCode, OwnLayout()));
    requests.clear();
    shownMessages.clear();
  }

  Company company;
  TestDesktop &screen = company.screen;
  std::vector<std::string> requests;
  bool silent = false;
  std::deque<std::string> replies; // after an incomplete reply the server ends the connection
};

TEST_F(Client, ReadsNoRecordsThatLieInAnotherWay) {
  NoteOfScript(false, 156);
  DefineRecord({.number = 156, .name = "OwnVc", .variable = "OwnVc", .size = 4, .fields = {{"Nr", ftNumber}}});
  replies = {ReplyWith(I32(0)), ReplyWith(I32(3))};
  EXPECT_EQ(CountRecordsByKey(156, "Nr") + CountRecordsByKey(156, "Nr"), 0) << "only the client's script knows it";
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::DatabaseOfOtherVersion}));
  EXPECT_THAT(requests, ElementsAre("\1\1" + I32(18) + I32(7) + I16(7303) + I16(1) + I16(0) + I16(156)));
  EXPECT_EQ(CountRecords(UnitVc::number), 3) << "the work goes on";
  EXPECT_THAT(screen.dialogs.errors, testing::IsEmpty());

  shownMessages.clear();
  EXPECT_FALSE(tryLogIn(1, "4711"));
  EXPECT_FALSE(IsConnected());
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::DatabaseOfOtherVersion}));
}

TEST_F(Client, AsksABusyServerAgainEverySecond) {
  replies.assign(6, ReplyWith("", 1));
  replies.push_back(ReplyWith(I32(12), 0, msg::BeingEdited));
  const long start = screen.machine.milliseconds();
  EXPECT_EQ(CountRecords(UnitVc::number), 12);
  EXPECT_EQ(screen.machine.milliseconds() - start, 6000);
  EXPECT_EQ(requests, std::vector(7, "\1\1" + I32(22) + I32(7) + I16(42) + I16(1) + I16(124) + Text("Code")));
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::BeingEdited}));
  EXPECT_TRUE(screen.windows.all.empty()) << "the notice has gone";
}

TEST_F(Client, LetsItsUserLeaveASilentServer) {
  silent = true;
  const long start = screen.machine.milliseconds();
  const std::function<void()> look = [&] {
    if (!IsServerSilent()) {
      screen.machine.sleep(100);
      return screen.loop.next.push_back(look);
    }
    EXPECT_NEAR(screen.machine.milliseconds() - start, 3000, 200);
    EXPECT_FALSE(screen.windows.all.empty()) << "the notice";
    screen.loop.post(desk::Command{CommandOf(Menu::file, FileItem::exit)});
  };
  screen.loop.next = {look};
  EXPECT_EQ(CountRecords(UnitVc::number), 0);
  EXPECT_TRUE(IsQuitting());
  EXPECT_TRUE(shownMessages.empty());
}

TEST_F(Client, TellsThatItsServerIsAtWork) {
  silent = true;
  const long start = screen.machine.milliseconds();
  const std::function<void()> leave = [&] {
    if (IsServerSilent()) return screen.loop.post(desk::Command{CommandOf(Menu::file, FileItem::exit)});
    screen.machine.sleep(100);
    screen.loop.next.push_back(leave);
  };
  const std::function<void()> look = [&] {
    if (screen.windows.all.empty()) {
      screen.machine.sleep(100);
      return screen.loop.next.push_back(look);
    }
    EXPECT_NEAR(screen.machine.milliseconds() - start, 3000, 300);
    screen.loop.breakAfter = 0; // the user presses Esc
    screen.loop.next.push_back(leave);
  };
  screen.loop.next = {look};
  currentRun = {.rn = 15};
  RunMaintenance();
  EXPECT_TRUE(IsQuitting());
}

TEST_F(Client, SpeaksTheFormOfTheServersDatabase) {
  logIn(0);
  Record<UnitVc> unit(UnitVc{"\xC5"}); // a letter with another code in the server's character set
  AddRow(*unit, {"\xC5"});
  const std::string image = "\0\0\0\x90"s + Raw(UnitVc{"\x81"}) + "\0\0\0\x44"s + Raw(UnitVc::Row{"\x81"});
  replies = {"\0\0\0\0\0\xB0\0\0\0\0\xFF\xFF\0\0\xFF\xFF"s + "\0\0\1\2\xFF\xFF\0\x44\0\1\0\6"s + image};
  const std::string before = Image(unit);
  EXPECT_EQ(InsertRecord(unit), -1);
  EXPECT_THAT(requests, ElementsAre("\0\0\0\0\0\xA4\0\0\0\7\0\3\0\1\0\x7C"s + image));
  EXPECT_EQ(Image(unit), before);
  EXPECT_EQ(std::tuple(errorPosition.field, errorPosition.row, errorPosition.column), std::tuple(0x44, 1, 6));
}

TEST_F(Client, EndsWhenItsServerFailsIt) {
  Record<UnitVc> unit(UnitVc{"NEW"});
  const std::string items = I32(5) + I16(0) + I16(0) + I16(0) + I16(0) + Image(unit), stored = ReplyWith(items);
  std::vector<std::string> failures = {ReplyWith("", 3), ReplyWith(items, 2), "HTTP/1.0 400 Bad Request\r\n"};
  for (std::size_t size = 0; size < stored.size(); size++) failures.push_back(stored.substr(0, size));
  for (std::size_t size = 0; size < items.size(); size++) failures.push_back(ReplyWith(items.substr(0, size)));
  for (const std::string &failure : failures) {
    logIn();
    replies = {failure};
    ASSERT_NE(InsertRecord(unit), 0) << failure.size() << " bytes";
    ASSERT_THAT(shownMessages, ElementsAre(ShownMessage{msg::ConnectionLost}));
    ASSERT_TRUE(IsQuitting());
  }

  requests.clear();
  unit.id = 5;
  EXPECT_NE(UpdateRecord(unit), 0);
  EXPECT_FALSE(LockAndReadRecord(UnitVc::number, 5, unit.buffer()));
  StoreRecord(unit);
  EXPECT_FALSE(unit);
  EXPECT_FALSE(Find<UnitVc>("NEW"));
  EXPECT_NE(StoreBlock(181, nullptr, 0), 0);
  EXPECT_TRUE(requests.empty());
}

TEST_F(Client, BelievesNoReply) {
  const std::string found = ReplyWith(I16(1) + I32(1) + I32(5) + Image(UnitVc{"NEW"}, Raw(UnitVc::Row{"NO"})));
  const std::size_t handles = M4HandlesInUse();
  for (Fuzz fuzz; fuzz.goesOn();) {
    if (!IsConnected()) logIn();
    replies = {found};
    replies[0][8 + fuzz.below(found.size() - 8)] = fuzz.character();
    const auto unit = Find<UnitVc>("NEW");
    ASSERT_LE(Raw(*unit)[0], 5);
  }
  EXPECT_EQ(M4HandlesInUse(), handles);
}

TEST_F(Client, KeepsWhatItsUserDoesWhileItWaits) {
  replies = {ReplyWith(I32(12))};
  screen.loop.waiting.clear();
  screen.loop.post(desk::Command{1});
  screen.loop.post(desk::Mouse{1, desk::Mouse::doubleClick});
  CountRecords(UnitVc::number);
  EXPECT_EQ(screen.loop.waiting.size(), 2u);
}

TEST_F(Client, ReadsAgainTheSettingsThatOthersCanChange) {
  const std::string language = Raw(LanguagesBlock{"NO"});
  replies = {ReplyWith(Bytes(language)), ReplyWith(Bytes(Raw(CompanyBlock{}))), ReplyWith(Bytes(language + language))};
  ForgetBlocks();
  for (const std::size_t languages : {1, 2}) {
    EXPECT_EQ(SettingsRows<LanguagesBlock>().size(), languages);
    EXPECT_EQ(SettingsRows<LanguagesBlock>().size(), languages);
    Settings<CompanyBlock>();
    FrameProgram().settled();
  }
  EXPECT_EQ(requests.size(), 3u);
}

TEST_F(Client, TellsThatThereIsNoServer) {
  SetServerAddress("server", 1);
  EXPECT_FALSE(ConnectToServer());
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{0, "Connection failed"}));
}

} // namespace
