// A server in a second process runs a long report for one client, while another client looks up records. Also measures
// a long reply to a text command.
#include "database/network/recordrequests.h"
#include "output/report.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "support/bench.h"
#include "support/callers.h"
#include "support/company.h"
#include "support/serverprocess.h"

#include <atomic>
#include <thread>

namespace {

// Measures how long a server process needs for a report of 200,000 lines, and the slowest single
// look-up that a second client gets in that time. main stores the customers in its own process,
// closes the database, and only then starts the server on the same file. The `reading` thread asks
// for the report and then sets `done`, which ends the loop of SlowestLookUp on the main thread.
constexpr int customers = 20'000, rounds = 10;
constexpr std::int16_t longReport = 1000;

void ListCustomers(RcVc &) {
  Report report("Customers");
  for (int round = 0; round < rounds; round++)
    for (const auto &customer : Walk<CustVc>().breakable())
      report.line().at(0, customer->Code).at(60, customer->Name).at(300, CurrentDate).right(480, customer->CreditLimit);
}

void StoreCustomers() {
  const DbUpdate all;
  for (int i = 0; i < customers; i++) {
    Record<CustVc> customer;
    *customer = {.Code = std::to_string(i), .Name = "A customer with a name", .CreditLimit = i};
    StoreRecord(customer);
  }
}

// The codes go round, so look-up 20,000 asks for "0" again. The result is 0 if `until` is set
// before the first look-up.
double SlowestLookUp(WireCaller &caller, const std::atomic<bool> &until) {
  double slowest = 0;
  for (int i = 0; !until; i++) {
    Record<CustVc> customer;
    customer->Code = std::to_string(i % customers);
    request::FindByMainKey find{{CustVc::number, customer.buffer()}, {}, 0, true};
    slowest = std::max(slowest, Seconds([&] { caller.perform(find); }));
  }
  return slowest;
}

} // namespace

int main() {
  Company company;
  StoreCustomers();
  const Run runs[] = {{longReport, ListCustomers}};
  reports.add(runs);
  CloseAllWindowsAndDb();
  const ServerProcess server(company.screen.folder / "COMPANY.ODB", company.screen.machine.now());

  WireCaller reader(server.port()), other(server.port());
  std::atomic<bool> done = false;
  double report = 0;
  std::jthread reading([&] {
    // `report` is a plain double: it is written before `done` is set, and read only after
    // SlowestLookUp has seen `done`, so the threads do not race for it.
    report = Seconds([&] { reader.ask(RequestCode::report, "", RcVc{.Media = Medium::window, .rn = longReport}); });
    done = true;
  });
  const double slowest = SlowestLookUp(other, done);
  // Scales the time to 100,000 lines: 3 seconds for the 200,000 lines count as 1.5.
  PrintComparison("100,000 report lines from a server / the limit", report * 100'000 / (customers * rounds), 2);
  PrintComparison("slowest look-up of another meanwhile / the limit", slowest, 0.05);

  TextCaller shop(server.textPort());
  shop.ask("LOGIN\r");
  shop.ask("OPENCURSOR\r\rall\rCustView\rCode\r1\r");
  const double page = Seconds([&] { shop.ask("NEXTCURSOR\r\rall\r1\t100000\r"); });
  PrintComparison("the longest reply to a text command / the limit", page, 0.05);
}
