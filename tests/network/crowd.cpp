// Fifty clients, each a process, work at once in the company of build/ovrin. For a few seconds; CROWD_SECONDS=60 for a
// minute.
#include "database/engine/engine.h"
#include "database/network/client.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "desk/screenless/server_desktop.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/UnitVc.h"
#include "support/journey.h"
#include "windows/frame/frame.h"
#include "windows/frame/shell.h"
#include "windows/needs.h"

#include <gmock/gmock.h>

#include <atomic>
#include <random>
#include <sys/mman.h>
#include <sys/wait.h>

namespace {

constexpr int Clients = 50, Counters = 8;

// In memory that all processes see.
struct Tally {
  std::atomic<int> arrived, requests, refusedLocks, counted[Counters];
};

struct Invoice {
  std::int32_t number;
  m4val total;
  std::size_t rows;
  friend bool operator==(const Invoice &, const Invoice &) = default;
};
Invoice FactsOf(const Record<InvoiceVc> &invoice) { return {invoice->SerNr, invoice->Total, invoice.rows().size()}; }

std::string CounterCode(int counter) { return "COUNT" + std::to_string(counter); }

class Worker {
public:
  Worker(int number, Tally &tally, const std::vector<Invoice> &invoices)
      : code_("W" + std::to_string(number)), random_(number), tally_(tally), invoices_(invoices) {}

  // False: an answer was wrong.
  bool step() {
    switch (below(4)) {
    case 0: return count(below(Counters));
    case 1: return renewOwnUnit();
    default: return lookUp(invoices_[below(invoices_.size())]);
    }
  }
  void lockSomething() {
    auto customer = Find<CustVc>(CounterCode(below(Counters)));
    LockAndReadRecord(CustVc::number, customer.id, customer.buffer());
  }

private:
  int below(std::size_t limit) { return static_cast<int>(random_() % limit); }

  bool lookUp(const Invoice &invoice) {
    tally_.requests++;
    return FactsOf(Find<InvoiceVc>(invoice.number)) == invoice;
  }

  // Its name always tells what its limit does.
  bool count(int counter) {
    tally_.requests += 2;
    auto customer = Find<CustVc>(CounterCode(counter));
    if (!customer || customer->Name != M4ValToText(customer->CreditLimit, 0).view()) return false;
    if (!LockAndReadRecord(CustVc::number, customer.id, customer.buffer())) return tally_.refusedLocks++, true;
    customer->CreditLimit += 1;
    customer->Name = M4ValToText(customer->CreditLimit, 0);
    tally_.requests++, tally_.counted[counter]++;
    return UpdateRecord(customer) == 0;
  }

  bool renewOwnUnit() {
    tally_.requests += 2;
    auto unit = Find<UnitVc>(code_);
    if (std::ssize(unit.rows()) != rows_) return false;
    if (unit) return rows_ = 0, DeleteRecord(UnitVc::number, unit.buffer(), unit.id), true;
    unit->Code = code_;
    for (rows_ = 1 + below(400); std::ssize(unit.rows()) < rows_;) AddRow(*unit, {"EN", code_});
    return InsertRecord(unit) == 0;
  }

  std::string code_;
  std::mt19937 random_;
  Tally &tally_;
  const std::vector<Invoice> &invoices_;
  int rows_ = 0; // of its unit
};

class Crowd : public Journey {
protected:
  Crowd() {
    makeDemo();
    for (auto &invoice : Walk<InvoiceVc>()) invoices.push_back(FactsOf(invoice));
    for (int counter = 0; counter < Counters; counter++) {
      auto customer = NewRecord<CustVc>();
      customer->Code = CounterCode(counter), customer->PayDeal = "30";
      customer->CreditLimit = 1, customer->Name = "1";
      EXPECT_EQ(InsertRecord(customer), 0);
    }
    CloseAllWindowsAndDb();
    server.emplace(database);
  }
  ~Crowd() override { munmap(&tally, sizeof tally); }

  // In a process of its own, whose exit code tells whether it went well.
  void startClient(const std::function<bool()> &work) {
    if (fork() != 0) return;
    desk::ServerDesktop own;
    desktop = &own.interface;
    shell = {};
    own.loop.serve(&FrameProgram());
    messageReceiver = [](int, std::string_view) {};
    runMode = RunMode::client;
    SetServerAddress("127.0.0.1", server->port());
    str255 user = "demo";
    _exit(LoginToServer() && InitDatabaseSession() && CheckLogin(user, "demo") && work() ? 0 : 1);
  }
  int failuresOf(int clients) {
    int failures = 0;
    for (int status = 0; clients-- > 0; failures += status != 0) wait(&status);
    return failures;
  }

  // They log in one after the other, which takes a busy machine minutes. False: one has got lost.
  bool waitWhileMoreCome() const {
    constexpr int longestPause = 120000; // milliseconds
    for (int arrived = 0, waited = 0; tally.arrived < Clients; waited += 10) {
      if (const int now = tally.arrived; now != arrived) arrived = now, waited = 0;
      if (waited > longestPause) return false;
      M4WaitTicks(10);
    }
    return true;
  }

  // Nobody begins before all are there, and everybody goes without a word, as he is trying to lock something.
  void letAllWork(int round, long milliseconds) {
    tally.arrived = 0;
    for (int number = 0; number < Clients; number++)
      startClient([&] {
        tally.arrived++;
        if (!waitWhileMoreCome()) return false;
        Worker worker(round * Clients + number, tally, invoices);
        const long end = desktop->machine.milliseconds() + milliseconds;
        for (int steps = 0; steps < 10 || desktop->machine.milliseconds() < end; steps++) // some also on a busy machine
          if (!worker.step()) return false;
        return worker.lockSomething(), true;
      });
    EXPECT_EQ(failuresOf(Clients), 0);
    // The server may not have heard yet that they have gone.
    for (int tries = 0; tries < 1000 && logged("Logged out") < logged("Workstation connected"); tries++) usleep(10000);
    startClient([] {
      for (int counter = 0; counter < Counters; counter++)
        if (auto customer = Find<CustVc>(CounterCode(counter));
            !LockAndReadRecord(CustVc::number, customer.id, customer.buffer()))
          return false;
      return EndRemoteSession(), true;
    });
    EXPECT_EQ(failuresOf(1), 0) << "a lock is stuck";
  }
  int logged(std::string_view text) const {
    const std::string log = screen.folder.read("server/ovrin.log");
    int count = 0;
    for (std::size_t place = 0; (place = log.find(text, place)) != log.npos; place++) count++;
    return count;
  }

  std::vector<Invoice> invoices;
  Tally &tally = *new (mmap(nullptr, sizeof(Tally), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Tally;
};

TEST_F(Crowd, LosesNoUpdateAndLeavesNothingBehind) {
  EXPECT_THAT(server->greeting(), testing::HasSubstr("Ctrl+C"));
  const char *wanted = std::getenv("CROWD_SECONDS");
  const int seconds = wanted ? std::atoi(wanted) : 2;
  letAllWork(0, 1000); // fills its caches
  const long before = server->kilobytes();
  letAllWork(1, 1000L * seconds);
  const long after = server->kilobytes();
  std::printf("%d requests, %d locks refused; the server had %ld KB before and %ld KB after\n", tally.requests.load(),
              tally.refusedLocks.load(), before, after);
#ifndef __SANITIZE_ADDRESS__ // which keeps what is freed, and finds leaks by itself
  EXPECT_LT(after, before + 8192) << "on a busy machine the caches go on filling";
#endif
  ASSERT_EQ(server->stop(), 0);

  ASSERT_TRUE(D4OpenDatabase(database) == 0 && InitDatabaseSession());
  for (int counter = 0; counter < Counters; counter++) {
    EXPECT_GT(tally.counted[counter], 0);
    EXPECT_EQ(M4ValToInt(Find<CustVc>(CounterCode(counter))->CreditLimit), 1 + tally.counted[counter]);
  }
}

} // namespace
