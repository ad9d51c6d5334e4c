// A company where nothing is the default: customers with terms unlike those of their category, amounts in currencies whose
// rates change, with objects, on other days than today.
#include "ledger/money/prices.h"
#include "modules/projects/prepayments.h"
#include "modules/sales/documentdata.h"
#include "registers/CustCatVc.h"
#include "registers/ExchRateVc.h"
#include "registers/ObjectVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "support/books.h"
#include "support/journey.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A euro cost 10.00 in May and costs 11.00 since June.
class Unusual : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 6, 15);
    makeCompany();
    enter(Record(ExchRateVc{.CurncyCode = "EUR", .TransDate = D(2026, 5, 1), .ExchRate = 1000}));
    enter(Record(ExchRateVc{.CurncyCode = "EUR", .TransDate = D(2026, 6, 1), .ExchRate = 1100}));
    enter(Record(ObjectVc{.Code = "SHOP"}));
  }
  template <class T> void enter(Record<T> record) {
    ASSERT_EQ(InsertRecord(record), 0) << T::number << screen.dialogs.errors.back();
  }
};
INSTANTIATE_TEST_SUITE_P(, Unusual, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(Unusual, PricesAreThoseOfTheCustomerAndNotOfHisCategory) {
  for (const auto &[list, price] : {std::pair("SHOPS", 80), {"CLUBS", 70}}) {
    enter(Record(PriceListVc{.Code = list}));
    enter(Record(PriceVc{.PriceList = list, .ArtCode = "SAW", .Price = price}));
  }
  enter(Record(ItemVc{.Code = "SAW", .Price = 100}));
  enter(Record(CustCatVc{.Code = "SHOP", .PriceList = "SHOPS"}));
  enter(Record(CustVc{.Code = "WEST", .CustCat = "SHOP", .PriceList = "CLUBS"}));
  enter(Record(CustVc{.Code = "EAST", .CustCat = "SHOP"}));
  for (const auto &[customer, price] : {std::pair("WEST", 70), {"EAST", 80}}) {
    auto order = NewRecord<OrderVc>();
    TakeCustomer(*Find<CustVc>(customer), *order);
    EXPECT_EQ(LookupItemPrice("SAW", 1, TermsOf(*order), Blank, Blank).price, price) << customer;
  }
}

TEST_P(Unusual, APaymentInEurosWithObjectsLeavesTheBankInHomeCurrency) {
  enter(Record(SupplierVc{.Code = "PARIS", .CurncyCode = "EUR"}));
  auto invoice = NewRecord<PurchInvVc>();
  invoice->VECode = "PARIS", invoice->CurncyCode = "EUR", invoice->ExchRate = 1000, invoice->Objects = "SHOP";
  invoice->InvDate = invoice->TransDate = D(2026, 5, 20), invoice->InvoiceNr = "7", invoice->OKFlag = 1;
  invoice->InvTotal = 60;
  AddRow(*invoice, {.RowKind = 1, .Account = "4020", .Sum = 60, .VATCode = "0"});
  ASSERT_EQ(InsertRecord(invoice), 0);
  auto payment = NewRecord<SuppPayVc>();
  payment->PayMode = "B", payment->CurncyCode = "EUR", payment->ExchRate = 1100, payment->TransDate = D(2026, 6, 10);
  payment->ApprovedFlag = payment->OKFlag = 1;
  SuppPayVc::Row row;
  row.RowKind = 1, row.InvSerNr = invoice->SerNr, row.VECode = "PARIS", row.Sum = 60, row.Objects = "SHOP";
  AddRow(*payment, row);
  payment->CurPayVal = 60;
  ASSERT_EQ(InsertRecord(payment), 0);
  EXPECT_THAT(RowsAsText(*Find<TransactionVc>(SourceType::supplierPayment, payment->SerNr)),
              ElementsAre("2440 EUR 60,00 debit 600,00", "7960 debit 60,00", "1930/SHOP credit 660,00"));
}

TEST_P(Unusual, ADeletedPrepaymentFreesOnlyItself) {
  enter(Record(CustVc{.Code = "WEST"}));
  auto project = NewRecord<ProjectVc>();
  project->Code = "HALL", project->CustCode = "WEST";
  AddRow(*project, {D(2026, 5, 1), -1, "300"});
  AddRow(*project, {D(2026, 6, 20), -1, "500"});
  enter(project);
  for (const tLongDate day : {D(2026, 5, 2), D(2026, 6, 21)}) InvoicePlan("HALL", day);
  ASSERT_EQ(Find<ProjectVc>("HALL")->PrepaidInvoiced, 800);
  DeleteRecordById(Find<InvoiceVc>(1001));
  const auto left = Find<ProjectVc>("HALL");
  EXPECT_EQ(left->PrepaidInvoiced, 500);
  EXPECT_THAT((std::array{left.rows()[0].PlanInvNr, left.rows()[1].PlanInvNr}), ElementsAre(-1, 1002));

  // Another one that has been deducted has to stay.
  auto work = NewRecord<InvoiceVc>();
  work->CustCode = "WEST", work->PRCode = "HALL";
  AddPrepaymentRow(*work, -500);
  enter(work);
  EXPECT_FALSE(MayDeleteRecord(InvoiceVc::number, Find<InvoiceVc>(1002).buffer(), false));
}

} // namespace
