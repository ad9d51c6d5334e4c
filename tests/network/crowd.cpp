// Fifty clients, each in a process of its own, work at the same time with one server, build/ovrin. They work for a few
// seconds, or as long as the environment variable CROWD_SECONDS says.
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

// Counters in memory that all client processes share.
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

  // Does some random work. False when the server gave a wrong answer.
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

  // Adds 1 to the credit limit of a customer. The name must always be the same number: if not, parts of two stores were
  // mixed.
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
  int rows_ = 0; // of this worker's record in UnitVc; 0 when it is not stored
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

  // Runs `work` as a client in a process of its own. The exit code is 0 when all went well.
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

  // Waits until all clients have logged in. They do so one after the other, which can take minutes on a busy machine.
  // False when no more clients come.
  bool waitWhileMoreCome() const {
    constexpr int longestPause = 120000; // milliseconds
    for (int arrived = 0, waited = 0; tally.arrived < Clients; waited += 10) {
      if (const int now = tally.arrived; now != arrived) arrived = now, waited = 0;
      if (waited > longestPause) return false;
      M4WaitTicks(10);
    }
    return true;
  }

  // The clients begin to work when all have logged in. At the end each one exits without logging out, while it may hold
  // a lock.
  void letAllWork(int round, long milliseconds) {
    tally.arrived = 0;
    for (int number = 0; number < Clients; number++)
      startClient([&] {
        tally.arrived++;
        if (!waitWhileMoreCome()) return false;
        Worker worker(round * Clients + number, tally, invoices);
        const long end = desktop->machine.milliseconds() + milliseconds;
        // At least ten, also on a busy machine.
        for (int steps = 0; steps < 10 || desktop->machine.milliseconds() < end; steps++)
          if (!worker.step()) return false;
        return worker.lockSomething(), true;
      });
    EXPECT_EQ(failuresOf(Clients), 0);
    // The server may need some time to notice that the clients have gone.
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
  letAllWork(0, 1000); // fills the caches of the server
  const long before = server->kilobytes();
  letAllWork(1, 1000L * seconds);
  const long after = server->kilobytes();
  std::printf("%d requests, %d locks refused; the server had %ld KB before and %ld KB after\n", tally.requests.load(),
              tally.refusedLocks.load(), before, after);
#ifndef __SANITIZE_ADDRESS__ // the sanitizer does not reuse freed memory, and finds leaks itself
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
