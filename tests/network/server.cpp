// What a server answers, to which clients, and when.
#include "blocks/CompanyBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/LanguagesBlock.h"
#include "blocks/PrintersBlock.h"
#include "classes/stock.h"
#include "core/userbreak.h"
#include "database/network/layouts.h"
#include "database/records/route.h"
#include "database/records/rules.h"
#include "messages/Common.h"
#include "messages/Editing.h"
#include "messages/Program.h"
#include "messages/Records.h"
#include "network/peer.h"
#include "network/samples.h"
#include "output/report.h"
#include "output/runs.h"
#include "registers/AccountVc.h"
#include "registers/BalanceVc.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PageSetupVc.h"
#include "registers/UnitVc.h"
#include "registers/UserVc.h"
#include "registers/WRVc.h"
#include "texts/Sharing.h"
#include "values/AccessKind.h"
#include "windows/frame/shell.h"
#include "windows/jobs/jobs.h"

#include <gmock/gmock.h>

#include <list>

namespace {

constexpr int served = 0, busy = 1, noSession = 3;

class Server : public Serving {
protected:
  std::string lockCash() { return I16(AccountVc::number) + I32(Find<AccountVc>("1910").id); }
  bool locks(Peer &peer) { return peer.ask(8, lockCash()).items.starts_with(I16(1)); }
  static std::string newUnit(std::string_view code) { return I16(UnitVc::number) + Image(UnitVc{code}); }
};

TEST_F(Server, AnswersEveryRequestByteForByte) {
  Peer peer(screen, port);
  const Reply login = peer.ask(15, Text("10.0.0.7") + I16(1));
  EXPECT_EQ(login.items, I16(1) + I32(AllSessions()[0]->work.id) + I16(GetCountryCode()) + I16(3233) + Text(""));
  std::string asking = peer.request(15, Text("10.0.0.7") + I16(1));
  peer.send(asking.replace(12, 2, I16(AsksForLayout)));
  EXPECT_TRUE(peer.receive().items.ends_with(Text(OwnLayout())));
  peer.logIn();
  for (const int unused : {17, 49, 50, 51, 57, 58, 60, -2}) {
    const Reply reply = peer.ask(unused, "anything");
    EXPECT_TRUE(reply.result == served && reply.items.empty()) << unused;
  }
  for (const auto &[code, body, items] : SampleRequests()) {
    const Reply reply = peer.ask(code, body);
    ASSERT_EQ(reply.result, served) << "request " << code;
    EXPECT_TRUE(reply.items == items.value_or(reply.items)) << "request " << code << ", " << body.size() << " bytes";
  }
}

TEST_F(Server, AnswersALoginInTheByteOrderOfItsSender) {
  desk::SimulatedPeer peer(screen.network, port);
  using namespace std::string_literals;
  peer.send("\0\0\0\0\0\x14\0\0\0\0\0\x0F\0\1\3mac\0\0"s);
  screen.loop.handleWaiting();
  EXPECT_THAT(peer.received(), testing::StartsWith("\0\0\0\0\0\x1C\0\0\0\0\xFF\xFF\0\0\xFF\xFF\0\1"s));
  ASSERT_EQ(AllSessions().size(), 1u);
  EXPECT_EQ(AllSessions()[0]->name, "MAC");
  EXPECT_EQ(AllSessions()[0]->platformCode, 0);
}

TEST_F(Server, TellsNothingButSettingsBeforeAUserHasLoggedIn) {
  Peer peer(screen, port);
  EXPECT_EQ(peer.ask(0).result, noSession);
  peer.logIn().ask(32, Text("demo") + Text("wrong")); // a failed login ends the earlier one
  for (const auto &[code, body, items] : SampleRequests()) {
    if (code == 32) break;
    const bool open = code == 0 || (code == 1 && body == I16(CompanyBlock::number)) || code == 25 || code == 59;
    EXPECT_EQ(peer.ask(code, body).result, open ? served : noSession) << "request " << code;
  }
  for (const BlockDesc &block : AllBlocks()) {
    const bool open = block.number == CompanyBlock::number || block.number == FormatsBlock::number;
    EXPECT_EQ(peer.ask(1, I16(block.number)).result, open ? served : noSession) << block.name;
  }
}

TEST_F(Server, TellsNoPasswordAndTakesNoStarsForOne) {
  Record<UserVc> older; // older versions did not hash passwords
  *older = {.UserCode = "OLD", .Password = "secret"};
  StoreRecord(older);
  Peer peer(screen, port), door(screen, port);
  letIn(peer), door.attach();
  const auto opens = [&](std::string_view user, std::string_view password) {
    return door.ask(32, Text(user) + Text(password)).items.substr(Text(user).size(), 2) == I16(1);
  };
  const std::string users = I16(UserVc::number);
  for (const auto &[user, password] : {std::pair{"DEMO", "demo"}, {"OLD", "secret"}}) {
    const auto stored = Find<UserVc>(user);
    const std::string id = I32(stored.id), told = peer.ask(19, users + id + I16(0)).items;
    const std::string all = told + peer.ask(9, users + id + told).items + // stores the record as received
                            peer.ask(44, users + id + I16(1) + told).items;
    EXPECT_EQ(all.find((stored->PassHash.empty() ? password : stored->PassHash.str())), all.npos) << user;
    EXPECT_TRUE(opens(user, password));
  }
  peer.ask(3, users + Image(UserVc{.UserCode = "COPY", .Password = "********"}));
  ASSERT_TRUE(Exists<UserVc>("COPY"));
  EXPECT_FALSE(opens("COPY", "********"));
}

TEST_F(Server, JudgesALoginByTheUsersOfNowAndLogsItInOneLine) {
  Peer peer(screen, port);
  letIn(peer).ask(40);
  auto user = Find<UserVc>("SALES");
  DeleteRecordByIdRaw(UserVc::number, user.id);
  EXPECT_EQ(peer.ask(32, Text("sales") + Text("sales")).items.substr(6, 2), I16(0)) << "his snapshot still has him";
  screen.machine.sleep(1000); // after a failed login, the next try has to wait
  peer.ask(32, Text("x\r\nDEMO: Logged in") + Text("wrong"));
  EXPECT_THAT(screen.folder.read("ovrin.log"), testing::HasSubstr("x  DEMO: Logged in\r\n"));
}

TEST_F(Server, SendsNobodysPrintsToAWorkstationWithoutAName) {
  Peer nameless(screen, port), anna(screen, port);
  nameless.ask(15, Text("") + I16(1));
  AllSessions().back()->userAccepted = true;
  bool heard = false;
  nameless.whenTold([&] { heard = true; });
  const ::Run wages[] = {{999, [](RcVc &) { Report("Wages").line().at(0, "Bo 30000"); }}};
  reports.add(wages);
  EXPECT_EQ(letIn(anna).ask(12, Text("") + Bytes(Raw(RcVc{.Media = Medium::printer, .rn = 999}))).result, served);
  EXPECT_FALSE(heard);
}

TEST_F(Server, ACompanyWithoutUsersIsOpenOnlyOnItsOwnMachine) {
  DeleteAllRecords(UserVc::number);
  for (const auto &[address, accepted] : {std::pair{"127.0.0.1", 1}, {"10.0.0.7", 0}}) {
    screen.network.callersAddress = address;
    Peer peer(screen, port);
    peer.ask(15, Text("127.0.0.1") + I16(1)); // a client can send any address, so it does not count
    peer.session = AllSessions().back()->work.id;
    EXPECT_EQ(peer.ask(32, Text("") + Text("")).items.substr(2, 2), I16(accepted));
  }
}

TEST_F(Server, ASessionBelongsToItsConnection) {
  Peer anna(screen, port), bo(screen, port);
  ASSERT_TRUE(locks(anna.logIn()));
  const std::int32_t own = std::exchange(bo.logIn().session, anna.session); // both clients have sent the same name
  EXPECT_EQ(bo.ask(0).result, noSession);
  bo.session = own;
  EXPECT_EQ(bo.ask(25, I32(anna.session)).message, msg::NoRight);
  EXPECT_EQ(bo.ask(8, lockCash()).message, msg::BeingEdited);
  EXPECT_EQ(bo.ask(26, I16(CompanyBlock::number)).message, msg::OthersLoggedIn);

  anna.ask(40);
  const int views = D4SnapshotCount();
  anna.close();
  EXPECT_EQ(D4SnapshotCount(), views - 1);
  EXPECT_TRUE(locks(bo));
  EXPECT_TRUE(locks(bo.logIn())) << "a new session takes the place of the one before";
  EXPECT_EQ(CountSessions(), 1);
  EXPECT_EQ(bo.ask(25, I32(bo.session)).result, served);
  EXPECT_EQ(bo.ask(0).result, noSession);
}

TEST_F(Server, HoldsToTheRightsOfTheAccessGroup) {
  auto group = Find<AccessVc>("SALES"); // the group already has no right to accounts
  AddRow(*group, {AccessKind::settings, 286, 0});
  StoreRecord(group);
  Peer sales(screen, port), other(screen, port);
  sales.logIn("sales");
  other.logIn();

  const auto cash = Find<AccountVc>("1910");
  const std::string accounts = I16(AccountVc::number), id = I32(cash.id), changed = Image(AccountVc{"1910", "Gone"});
  const std::int64_t stores = storeCount;
  for (const auto &[code, body] : std::initializer_list<std::pair<int, std::string>>{
           {3, accounts + Image(AccountVc{"1911"})},
           {5, accounts + id + changed},
           {9, accounts + id + changed},
           {44, accounts + id + I16(1) + changed},
           {8, accounts + id},
           {26, I16(LanguagesBlock::number)},
           {11, accounts + I16(1) + I32(4) + id},
           {30, accounts + I16(1) + changed},
           {44, I16(BalanceVc::number) + I32(0) + I16(0) + Image(BalanceVc{})}, // no client may store balances
           {3, I16(InvSourceVc::number) + Image(InvSourceVc{})},                // would make orders count as invoiced
           {10, I16(LanguagesBlock::number) + Bytes("")},
           {48, I32(other.session)},
       })
    EXPECT_EQ(sales.ask(code, body).message, msg::NoRight) << "request " << code;
  EXPECT_EQ(sales.ask(9, accounts + id + changed).items.substr(0, 2), I16(-1)) << "not stored";
  EXPECT_EQ(storeCount, stores);
  EXPECT_EQ(sales.ask(3, newUnit("NEW")).message, -1);
  EXPECT_TRUE(Exists<UnitVc>("NEW"));
  EXPECT_EQ(sales.ask(3, I16(WRVc::number) + Image(WRVc{})).message, -1) << "where he has put a window";

  const std::string unit = I16(UnitVc::number) + I32(Find<UnitVc>("NEW").id);
  ASSERT_TRUE(sales.ask(8, unit).items.starts_with(I16(1)));
  other.ask(48, I32(sales.session));
  EXPECT_EQ(sales.ask(0).result, noSession);
  EXPECT_TRUE(other.ask(8, unit).items.starts_with(I16(1)));
}

TEST_F(Server, KeepsForEachUserWhatIsHisOwn) {
  Peer demo(screen, port), sales(screen, port);
  demo.logIn(), sales.logIn("sales");
  const std::string setups = I16(PageSetupVc::number);
  const auto setup = [](std::string_view user, int report) {
    return Image(PageSetupVc{.Sign = user, .PlatformCode = 1, .RepNr = static_cast<std::int16_t>(report)});
  };
  const auto owner = [](int report) {
    for (auto &stored : Walk<PageSetupVc>())
      if (stored->RepNr == report) return stored->Sign.str();
    return std::string("none");
  };
  const auto idOf = [](std::string_view user, int report) { return I32(Find<PageSetupVc>(user, 1, report).id); };
  demo.ask(3, setups + setup("DEMO", 20));
  sales.ask(3, setups + setup("DEMO", 6)); // SALES stores a setup for DEMO
  EXPECT_EQ(owner(6), "SALES");
  const std::string his = idOf("DEMO", 20), own = idOf("SALES", 6);
  for (const auto &[code, body] :
       {std::pair{9, his + setup("DEMO", 21)}, {44, his + I16(1) + setup("DEMO", 21)}, {5, his + setup("DEMO", 20)}})
    EXPECT_EQ(sales.ask(code, setups + body).message, msg::NoRight) << "request " << code;
  EXPECT_EQ(owner(20), "DEMO");
  for (const int code : {9, 44}) {
    sales.ask(code, setups + own + (code == 44 ? I16(1) : "") + setup("DEMO", 6));
    EXPECT_EQ(owner(6), "SALES") << "request " << code;
  }
}

TEST_F(Server, LetsNobodyChangeWhatAnotherOneIsEditing) {
  Peer editor(screen, port), other(screen, port);
  letIn(editor), letIn(other);
  const auto cash = Find<AccountVc>("1910");
  const std::string id = I32(cash.id), account = Image(AccountVc{"1910", "Gone"});
  ASSERT_TRUE(locks(editor));
  other.ask(28, lockCash()); // releases only locks of `other` itself
  for (const auto &[code, body] : {std::pair{9, id + account}, {44, id + I16(1) + account}, {5, id + account}})
    EXPECT_EQ(other.ask(code, I16(AccountVc::number) + body).message, msg::BeingEdited) << "request " << code;
  EXPECT_EQ(Find<AccountVc>("1910")->Comment, cash->Comment);

  Record<AccountVc> account2;
  int edited = 0;
  for (int n = 1; ReadNthRecord(AccountVc::number, n, account2.buffer(), &account2.id); n++)
    edited += other.ask(8, I16(AccountVc::number) + I32(account2.id)).items.starts_with(I16(1));
  EXPECT_EQ(edited, 50) << "half of what all can edit";
  editor.ask(28, lockCash());
  EXPECT_TRUE(locks(editor));
}

TEST_F(Server, LogsOutAUserWhoIsDeleted) {
  auto user = Find<UserVc>("SALES");
  user->UserCode = "GUEST"; // has no open expenses, so he can be deleted
  ASSERT_EQ(InsertRecord(user), 0);
  Peer guest(screen, port), other(screen, port);
  guest.attach().ask(32, Text("guest") + Text("sales")), other.logIn();
  ASSERT_TRUE(guest.connected());
  user = Find<UserVc>("GUEST");
  other.ask(5, I16(UserVc::number) + I32(user.id) + Image(*user));
  ASSERT_FALSE(Exists<UserVc>("GUEST"));
  EXPECT_TRUE(other.connected() && !guest.connected());
}

TEST_F(Server, TakesARightAwayAtOnce) {
  auto other = Find<AccessVc>("SALES");
  other->Code = "OTHER";
  AddRow(*other, {AccessKind::window, UnitListClass, 0});
  ASSERT_EQ(InsertRecord(other), 0);
  Peer sales(screen, port), demo(screen, port);
  sales.logIn("sales"), demo.logIn();
  const auto isRefused = [&](std::string_view unit) { return sales.ask(3, newUnit(unit)).message == msg::NoRight; };
  const auto store = [&](auto record) { demo.ask(9, I16(record->number) + I32(record.id) + Image(record)); };
  EXPECT_FALSE(isRefused("A"));
  auto user = Find<UserVc>("SALES");
  user->AccessGroup = "OTHER";
  store(user);
  EXPECT_TRUE(isRefused("B")) << "he is in another group";
  other = Find<AccessVc>("OTHER");
  std::ranges::for_each(RowsOf(*other), [](AccessVc::Row &row) { row.Level = 1; });
  store(other);
  EXPECT_FALSE(isRefused("C"));
  demo.ask(5, I16(AccessVc::number) + I32(other.id) + Image(other));
  EXPECT_TRUE(isRefused("D")) << "his group has gone";
  EXPECT_TRUE(sales.connected());
}

TEST_F(Server, WaitsWithSettingsForNoStranger) {
  Peer stranger(screen, port), anna(screen, port);
  stranger.attach(), anna.logIn();
  EXPECT_TRUE(anna.ask(26, I16(CompanyBlock::number)).items.starts_with(I16(1)));
}

// Each of the two workstations gets the warning once: the new one when it logs in, the first one with its next reply.
TEST_F(Server, TellsWorkstationsThatShareTheNameOfAPrinter) {
  Peer first(screen, port), second(screen, port), third(screen, port);
  first.logIn();
  EXPECT_TRUE(FindSessionByUser("demo") && FindSessionByUser("demo") == FindSessionByUser("10.0.0.7"));
  EXPECT_EQ(second.attach().ask(32, Text("demo") + Text("demo")).message, -1) << "nothing is printed there";
  const PrintersBlock printer{.Printer = "LABELS", .UserName = "10.0.0.7", .Port = "LPT1"};
  const OwnedHandle printers(M4HandleFrom(&printer, sizeof printer));
  StoreBlockHandle(PrintersBlock::number, printers.get());
  second.close();
  EXPECT_EQ(third.attach().ask(32, Text("demo") + Text("demo")).message, texts::Sharing::SameWorkstation);
  EXPECT_EQ(first.ask(0).message, texts::Sharing::SameWorkstation);
  EXPECT_EQ(first.ask(0).message, -1);
}

TEST_F(Server, StoresNothingPastTheRules) {
  Record<InvoiceVc> approved;
  ReadNthRecord(InvoiceVc::number, 1, approved.buffer(), &approved.id);
  Record<InvoiceVc> draft = approved;
  draft->OKFlag = 0;
  draft->Total = 1;
  const std::string invoices = I16(InvoiceVc::number);
  Peer peer(screen, port);
  letIn(peer).ask(44, invoices + I32(approved.id) + I16(1) + Image(draft));
  const auto stored = Find<InvoiceVc>(approved->SerNr);
  EXPECT_TRUE(stored->OKFlag && stored->Total == approved->Total);
  EXPECT_EQ(peer.ask(44, invoices + I32(0) + I16(0) + Image(draft)).message, msg::RecordExists);
  const Reply ofNone = peer.ask(44, invoices + I32(999999) + I16(1) + Image(draft));
  EXPECT_EQ(ofNone.items.substr(6, 4), I32(NoRecord)) << "behind the place";
}

TEST_F(Server, GathersALargeMessageOnlyForAUser) {
  Peer stranger(screen, port), user(screen, port);
  stranger.attach(), letIn(user);
  const std::string large(2 << 20, 'x');
  EXPECT_EQ(user.ask(49, large).result, served);
  stranger.send(stranger.request(49, large).substr(0, 100));
  EXPECT_FALSE(stranger.connected());
}

TEST_F(Server, ServesFiftyAndOneOnItsOwnMachine) {
  std::list<Peer> peers;
  const auto call = [&](std::string address) -> Peer & {
    screen.network.callersAddress = std::move(address);
    return peers.emplace_back(screen, port);
  };
  const std::string workstation = Text("10.0.0.9") + I16(1);
  while (peers.size() < 50) EXPECT_EQ(letIn(call("10.0.0.9")).ask(0).result, served);
  const Reply refused = call("10.0.0.9").ask(15, workstation);
  EXPECT_EQ(refused.result, noSession);
  EXPECT_EQ(GetLangText(refused.message), "The server is full: 50 users are logged in");
  EXPECT_THAT(screen.folder.read("ovrin.log"),
              testing::HasSubstr("The server is full: 50 users are logged in 10.0.0.9"));

  EXPECT_EQ(letIn(call("127.0.0.1")).ask(0).result, served);
  EXPECT_EQ(call("127.0.0.1").ask(15, workstation).result, noSession);
  peers.front().close();
  EXPECT_EQ(call("10.0.0.9").attach().ask(0).result, served);
}

TEST_F(Server, ServesInsideAJobWhatDoesNotDisturbIt) {
  Peer first(screen, port), second(screen, port);
  letIn(first), letIn(second);
  const std::string spec = Bytes(Raw(RcVc{.Media = 6, .rn = 999}));
  int units = 0;
  const ::Run job[] = {{999, [&](RcVc &) {
                          ShowLangMessage(msg::RecordDeleted);
                          second.post(second.request(42, I16(UnitVc::number) + Text("Code")) +
                                      second.request(3, newUnit("NEW")) + second.request(12, Text("") + spec) +
                                      second.request(45, Text("DEMO.TXT")));
                          PollUserBreak();
                          EXPECT_EQ(CurrentSession().id, first.session);
                          units = CountRecords(UnitVc::number);
                        }}};
  reports.add(job);
  maintenances.add(job);
  const int before = CountRecords(UnitVc::number);
  for (const auto &[code, body, results] : {std::tuple{31, spec, std::array{served, busy, busy, busy}},
                                            {12, Text("") + spec, {served, served, busy, busy}}}) {
    EXPECT_EQ(first.ask(code, body).message, msg::RecordDeleted);
    for (const int result : results) {
      const Reply reply = second.receive();
      EXPECT_EQ(reply.result, result) << "inside request " << code;
      EXPECT_EQ(reply.message, -1);
    }
    EXPECT_EQ(units, before);
  }
  EXPECT_TRUE(Exists<UnitVc>("NEW"));
}

TEST_F(Server, TellsOfNoStoreThatIsNotOnTheDisk) {
  Peer first(screen, port), second(screen, port), reader(screen, port);
  letIn(first), letIn(second), letIn(reader);
  first.post(first.request(3, newUnit("ONE")));
  second.post(second.request(3, newUnit("TWO")));
  reader.post(reader.request(4, newUnit("TWO")));
  int told = 0;
  for (Peer *peer : {&first, &second, &reader})
    peer->whenTold([&] {
      EXPECT_FALSE(D4HasUnsyncedCommits());
      EXPECT_TRUE(Exists<UnitVc>("TWO")) << "both go to the disk together";
      told++;
    });
  screen.loop.handleWaiting();
  EXPECT_EQ(told, 3);
  EXPECT_EQ(reader.receive().items, I16(1));
}

TEST_F(Server, GoesOnWhenAPeerVanishesInTheMiddleOfItsStore) {
  Peer gone(screen, port), other(screen, port);
  letIn(gone), letIn(other);
  static Peer *vanishes;
  vanishes = &gone;
  const RegisterRules lengthy[] = {Rules<UnitVc>{.beforeInsert = [](UnitVc &) { vanishes->close(); }}};
  AddRules(lengthy);
  gone.ask(3, newUnit("NEW"));
  EXPECT_EQ(other.ask(4, newUnit("NEW")).items, I16(1));
}

// Clients cannot store while the user at the server runs an export or a maintenance: a backup would contain an invoice
// without its posting, and a maintenance would overwrite the client's change with what it had read before. They can
// while a job shows a dialog, as there may be nobody to answer it.
TEST_F(Server, LetsOthersStoreInsideNoJobOfItsOwnUserButAReportOrADialog) {
  Peer peer(screen, port);
  letIn(peer);
  std::vector<int> results;
  bool isAtWork = true;
  const ::Run job[] = {{999, [&](RcVc &) {
                          shell.looksAround = isAtWork;
                          results = {peer.ask(0).result, peer.ask(3, newUnit("NEW")).result,
                                     peer.ask(10, I16(LanguagesBlock::number) + Bytes("")).result};
                          shell.looksAround = false;
                        }}};
  reports.add(job), exports.add(job), maintenances.add(job);
  for (const auto start : {StartExport, StartMaintenance, StartReport}) {
    results.clear();
    start({.Media = Medium::window, .rn = 999});
    EXPECT_THAT(results, testing::ElementsAre(served, start == StartReport ? served : busy, busy));
  }
  isAtWork = false;
  StartMaintenance({.Media = Medium::window, .rn = 999});
  EXPECT_THAT(results, testing::ElementsAre(served, served, busy));
}

TEST_F(Server, StoresNothingInsideAHoldOfItsOwnUser) {
  Peer peer(screen, port);
  letIn(peer);
  const DbUpdate hold;
  EXPECT_EQ(peer.ask(3, newUnit("NEW")).result, busy);
}

TEST_F(Server, EndsInOrderInTheMiddleOfAReport) {
  Peer peer(screen, port);
  const ::Run endless[] = {{999, [&](RcVc &) {
                              screen.loop.post(desk::CloseAsked{desk::frame});
                              while (!PollUserBreak()) {
                              }
                              EXPECT_TRUE(DatabaseIsOpen());
                            }}};
  reports.add(endless);
  letIn(peer).ask(40);
  peer.ask(12, Text("") + Bytes(Raw(RcVc{.Media = 6, .rn = 999})));
  EXPECT_FALSE(DatabaseIsOpen());
  EXPECT_FALSE(peer.connected());
}

TEST_F(Server, WaitsForNoSlowReader) {
  Peer slow(screen, port), other(screen, port);
  letIn(slow), letIn(other);
  const std::string read = slow.request(1, I16(CompanyBlock::number)), beep = slow.request(36);
  constexpr int count = 3000; // the replies to so many requests do not fit into the server's queue
  screen.network.capacity = 100000;
  std::string all;
  for (int i = 0; i < count; i++) all += read;
  slow.send(all + beep);
  EXPECT_EQ(screen.machine.beeps, 0) << "who does not read is not listened to";
  screen.machine.sleep(2 * LongestSilence);
  screen.network.remindNow();
  EXPECT_EQ(other.ask(0).result, served);

  const std::string settings = Bytes(Raw(Settings<CompanyBlock>()));
  for (int i = 0; i < count; i++) ASSERT_TRUE(slow.receive().items == settings) << i;
  EXPECT_EQ(slow.receive().result, served);
  EXPECT_EQ(screen.machine.beeps, 1);
}

} // namespace
