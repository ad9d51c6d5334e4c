// Exported files and printed documents must not have drafts, simulations or struck-out rows, nor anything of another
// period, customer or project. Each amount and text occurs only once in the test's data, so the test knows where it
// comes from.
#include "ledger/money/rowsums.h"
#include "ledger/records/newrows.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "output/medium.h"
#include "registers/AccAmountVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/ProjectVc.h"
#include "registers/ReceiptVc.h"
#include "registers/SimulationVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/UserVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

class WhatLeaves : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 6, 30);
    makeCompany();
    enter(Record(CustVc{.Code = "ACME", .RemindFlag = 1}));
    enter(Record(CustVc{.Code = "OTHER"}));
    enter(Record(UserVc{.UserCode = "ANN"}));
    enter(Record(ItemVc{.Code = "WORK", .Price = 100, .ItemType = ItemKind::time, .Group = "SERV"}));
    for (const char *project : {"HALL", "ROOF"}) enter(Record(ProjectVc{.Code = project, .CustCode = "ACME"}));
  }
  template <class T> void enter(Record<T> record) {
    ASSERT_EQ(InsertRecord(record), 0) << T::number << screen.dialogs.errors.back();
  }

  void book(const tLongDate &day, const m4val &amount, bool isStruckOut = false) {
    auto transaction = NewTransaction(
        day, {OnAccount("6110", amount), OnAccount("1910", -amount), OnAccount("6110", 1), OnAccount("1910", -1)});
    for (int row = 0; row < 2; row++) transaction.rows()[row].Excluded = isStruckOut;
    enter(transaction);
  }
  template <class T> void simulate(Record<T> record, const m4val &amount) {
    record->TransDate = D(2026, 5, 4);
    for (const char *account : {"6110", "1910"}) {
      typename T::Row row;
      row.Account = account, row.Debit = row.Credit = Blank;
      (row.Account == "6110" ? row.Debit : row.Credit) = amount;
      AddRow(*record, row);
    }
    enter(record);
  }
  void invoice(std::string_view customer, const tLongDate &day, const m4val &amount, bool isApproved = true) {
    auto invoice = NewRecord<InvoiceVc>();
    invoice->CustCode = customer, invoice->InvDate = invoice->TransDate = day, invoice->PayDate = day,
    invoice->OKFlag = isApproved;
    AddRow(*invoice, {.RowKind = SalesRow::item,
                      .ArtCode = "WORK",
                      .Quant = 1,
                      .Price = amount,
                      .Sum = amount,
                      .SalesAcc = "3105",
                      .VATCode = "0"});
    enter(invoice);
  }
  void pay(std::int32_t invoice, const tLongDate &day, const m4val &amount, bool isApproved = true) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = day, receipt->OKFlag = isApproved;
    AddRow(*receipt,
           {.RowKind = ReceiptRow::payment, .InvNr = invoice, .PaidDate = day, .CustCode = "ACME", .RecVal = amount});
    SumRows(*receipt);
    enter(receipt);
  }
  void work(std::string_view project, const tLongDate &day, std::string_view text, bool isApproved = true) {
    auto sheet = NewRecord<TimeSheetVc>();
    sheet->TransDate = day, sheet->OKFlag = isApproved;
    AddRow(*sheet, {.RowDate = day,
                    .EMCode = "ANN",
                    .PRCode = project,
                    .ArtCode = "WORK",
                    .Qty = 1,
                    .RowText = text,
                    .RowKind = 1});
    enter(sheet);
  }
  // Returns the text of an export for the whole year, or, if `number` is negative, of a printed document for May.
  std::string made(int number, std::string_view of) {
    const auto &jobs = number > 0 ? TheLanguage().exports : TheLanguage().documents;
    RcVc spec = ProposedSpecification(*std::ranges::find(jobs, number, &JobEntry::number), Medium::textFile);
    spec.SelText1 = of;
    spec.sStartDate = D(2026, number > 0 ? 1 : 5, 1), spec.sEndDate = number > 0 ? D(2026, 12, 31) : D(2026, 5, 31);
    const std::string file = std::to_string(number) + ".TXT";
    screen.dialogs.files = {file};
    number > 0 ? StartExport(spec) : StartReport(spec);
    return screen.folder.read(file);
  }
};
INSTANTIATE_TEST_SUITE_P(, WhatLeaves, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

// Each file and printed document must have the amounts and texts in `has`, and none of the others. 1003.01 is the
// balance of account 6110.
TEST_P(WhatLeaves, IsApprovedAndOfItsTime) {
  const tLongDate inside = D(2026, 5, 4), before = D(2026, 2, 3);
  book(inside, "1001.01"_m);
  book(inside, "2002.02"_m, true);
  book(D(2027, 1, 2), "2003.03"_m);
  simulate(NewRecord<SimulationVc>(), "2004.04"_m);
  auto amounts = NewRecord<AccAmountVc>();
  amounts->SimFlag = 1;
  simulate(amounts, "2009.09"_m);

  invoice("ACME", inside, "1005.05"_m);        // gets number 1001
  invoice("ACME", inside, "2006.06"_m, false); // gets number 1002
  invoice("OTHER", inside, "2007.07"_m);       // gets number 1003
  invoice("ACME", before, "2008.08"_m);        // gets number 1004, is paid below
  pay(1004, before, "2008.08"_m);
  pay(1001, inside, "9.09"_m);
  pay(1001, inside, "22.22"_m, false);

  work("HALL", inside, "Fitted");
  work("HALL", inside, "Planned", false);
  work("HALL", before, "Measured");
  work("ROOF", inside, "Tiled");

  const struct {
    int number;
    const char *of;
    std::set<std::string> has;
  } cases[] = {
      {148, "", {"1003.01", "1001.01", "1005.05", "2007.07", "2008.08", "9.09"}},
      {-44, "ACME", {"995.96"}},
      {-41, "ACME", {"1005.05", "9.09", "995.96"}},
      {-27, "HALL", {"Fitted"}},
  };
  for (const auto &[number, of, has] : cases) {
    const std::string text = made(number, of);
    for (const std::string mark :
         {"1003.01", "1001.01", "2002.02", "2003.03", "2004.04", "1005.05", "2006.06", "2007.07", "2008.08", "2009.09",
          "9.09", "22.22", "995.96", "Fitted", "Planned", "Measured", "Tiled"}) {
      std::string printed = mark;
      if (number < 0) std::ranges::replace(printed, '.', ',');
      EXPECT_EQ(text.find(printed) != text.npos, has.contains(mark)) << mark << " in " << text;
    }
  }
}

} // namespace
