// The jobs at the end of a month in the demo company's sales, and the status reports of single records. Each test runs
// alone, and as the client of a server.
#include "ledger/money/amounts.h"
#include "ledger/records/actions.h"
#include "messages/Reports.h"
#include "registers/ActivityVc.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/frame/shell.h"
#include "windows/jobs/jobs.h"
#include "windows/needs.h"
#include "windows/records/records.h"
#include "windows/window/events.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class MonthEnd : public Journey {
protected:
  void SetUp() override {
    makeDemo();
    contract->SerNr = 900;
    contract->CustCode = "1002";
    contract->Active = contract->PerLength = 1;
    contract->StartDate = D(2026, 11, 1);
    AddRow(*contract, {.RowKind = 1, .Quant = 1, .Price = 100, .Sum = 100, .VATCode = "1"});
    StoreRecord(contract);
  }
  Record<ContractVc> contract;
};
IN_BOTH_WAYS(MonthEnd);

TEST_P(MonthEnd, LeavesReceivablesEqualToTheOpenInvoices) {
  const int invoices = CountRecords(InvoiceVc::number), open = CountRecords(OpenInvVc::number);
  RcVc contracts = {.rn = 15, .sStartDate = D(2026, 11, 1), .sEndDate = D(2026, 12, 31)};
  RcVc interest = {.rn = 4, .SelDate1 = D(2026, 12, 1), .SelDate2 = D(2026, 12, 31), .SelDate3 = D(2026, 12, 31)};
  work({[&] { logIn("demo", "demo"); },
        [&] {
          for (const RcVc &spec : {contracts, contracts, RcVc{.rn = 13}, interest, RcVc{.rn = 8}})
            StartMaintenance(spec);
        }});
  EXPECT_THAT(screen.dialogs.errors,
              ElementsAre("Documents made: 5", GetLangText(msg::NothingToDo), GetLangText(msg::NothingToDo),
                          "Documents made: 3", "Documents approved: 8"));
  EXPECT_EQ(Find<ContractVc>(900)->LastInvDate, D(2026, 12, 1));
  EXPECT_GT(CountRecords(InvoiceVc::number), invoices + 2);
  EXPECT_GT(CountRecords(OpenInvVc::number), open + 2);

  m4val owed, posted;
  for (auto &item : Walk<OpenInvVc>()) owed += MultiplyByRate(item->OpenVal, Find<InvoiceVc>(item->InvNr)->ExchRate);
  for (auto &transaction : Walk<TransactionVc>())
    for (const auto &row : transaction.rows())
      if (row.Account == "1510" && !row.Excluded) posted += row.Debit - row.Credit;
  EXPECT_EQ(posted, owed);
}

TEST_P(MonthEnd, RecordsShowTheirStatusInTheUsersOwnProgram) {
  const auto act = [](int action, const auto &record) {
    return [=] { RunListOperation(action, record.number, std::vector{record.id}); };
  };
  const auto shows = [&](const char *title) { return [=, this] { EXPECT_THAT(top(), testing::HasSubstr(title)); }; };
  const Record<OrderVc> order = Find<OrderVc>(1001);
  const Record<InvoiceVc> invoice = Find<InvoiceVc>(1010);
  work({[&] { logIn("demo", "demo"); }, act(RecordActions::reportOrder, order), shows("Order history"),
        act(RecordActions::reportInvoice, invoice), shows("Invoice payments"),
        act(RecordActions::reportCustomer, contract), shows("Customer status"),
        act(RecordActions::beginActivity, contract),
        [&] {
          EXPECT_EQ(Shown<ActivityVc>(shell.current).CustName, Find<CustVc>("1002")->Name);
          EXPECT_TRUE(StoreRecordOfWindow(shell.current));
        }});
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
}

} // namespace
