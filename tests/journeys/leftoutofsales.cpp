// At their end, the jobs of orders and projects name all records that they have skipped in one message, and show none
// when they have skipped nothing. The test runs alone, and as the client of a server.
#include "leftout.h"

#include "ledger/records/actions.h"
#include "messages/Jobs.h"
#include "messages/Sales.h"
#include "messages/Stock.h"
#include "modules/sales/documentdata.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/ShipVc.h"
#include "registers/TimeSheetVc.h"
#include "support/values.h"
#include "windows/jobs/jobs.h"
#include "windows/needs.h"

namespace {

// The customer BERG has the project BRIDGE, and orders WORK and ropes. The ropes have no supplier.
class LeftOutOfSales : public LeftOutJourney {
protected:
  LeftOutOfSales() {
    screen.machine.setClock(2026, 12, 21);
    makeDemo();
    for (const char *code : {"BERG", "DAHL"}) entered(Record(CustVc{.Code = code, .Name = code, .PayDeal = "30"}));
    entered(Record(ProjectVc{.Code = "BRIDGE", .CustCode = "BERG", .Name = "Bridge"}));
  }

  static Record<OrderVc> order(std::string_view item, std::string_view plannedDelivery = {}) {
    auto order = NewRecord<OrderVc>();
    TakeCustomer(*Find<CustVc>("BERG"), *order);
    order->PlanDel = plannedDelivery;
    AddRow(*order, sold(item));
    return entered(order);
  }
  static OrderVc::Row sold(std::string_view item) {
    return {.RowKind = 1, .ArtCode = item, .Quant = 2, .Price = 50, .Sum = 100, .SalesAcc = "3010", .VATCode = "1"};
  }
  static Record<ShipVc> delivery(const Record<OrderVc> &order) {
    Record<ShipVc> delivery;
    delivery.id = CreateRecordFrom(CreateFrom::deliveryFromOrder, order.id);
    EXPECT_TRUE(ReadRecordById(ShipVc::number, delivery.id, delivery.buffer()));
    return delivery;
  }
};
IN_BOTH_WAYS(LeftOutOfSales);

TEST_P(LeftOutOfSales, IsNamedAtTheEndOfTheJob) {
  const auto invoiceDeliveries = [] { StartMaintenance({.rn = 13, .SelText1 = "BERG"}); };
  const auto invoiceProjects = [] { StartMaintenance({.rn = 9, .SelText1 = "BERG"}); };
  const auto suggestPurchases = [] {
    RunRecordAction(RecordActions::suggestPurchases, OrderVc::number,
                    FindLast(OrderVc::By::CustCode, Str<20>("BERG")).id);
  };
  const auto correctCustomer = [] {
    auto order = FindLast(OrderVc::By::CustCode, Str<20>("BERG"));
    for (const char *code : {"DAHL", "BERG"}) {
      order->CustCode = code;
      entered(order);
    }
  };
  std::string atPier;
  const JobThatLeavesOut cases[] = {
      {"services whose day has come", invoiceDeliveries,
       [](int) {
         order("WORK", DateToText(DateAddDays(Today(), 30)));
         return std::to_string(order("WORK", DateToText(Today()))->SerNr);
       },
       msg::OnlyServicesLeft},
      {"a delivery that nobody has approved", invoiceDeliveries,
       [](int) { return std::to_string(delivery(order("WORK"))->SerNr); }, msg::DeliveriesNotApproved},
      {"an order that somebody is editing", invoiceDeliveries,
       [](int) {
         auto edited = order("WORK");
         auto delivered = delivery(edited);
         delivered->OKFlag = 1;
         entered(delivered);
         EXPECT_TRUE(LockAndReadRecord(OrderVc::number, edited.id, edited.buffer()));
         return std::to_string(edited->SerNr);
       },
       msg::NotInvoicedYet},
      {"a delivery that goes elsewhere", correctCustomer,
       [&](int n) {
         if (n) return atPier; // the job corrects only the last order
         auto elsewhere = delivery(order("WORK"));
         elsewhere->Addr1 = "Pier 9";
         return atPier = std::to_string(entered(elsewhere)->SerNr);
       },
       msg::DeliveriesStay},
      {"a time sheet that nobody has approved", invoiceProjects,
       [](int n) {
         if (n) return std::string("1"); // the message only counts them
         auto sheet = NewRecord<TimeSheetVc>();
         AddRow(*sheet, {Today(), "DEMO", "BRIDGE", "WORK", 8, {}, 0, 1, 0, 3});
         entered(sheet);
         return std::string("1");
       },
       msg::TimeSheetsWait},
      {"a prepayment that is due", invoiceProjects,
       [](int n) {
         const std::string code = "BRIDGE-OVER-RIVER-" + std::to_string(10 + n);
         Record<ProjectVc> project(ProjectVc{.Code = code, .CustCode = "BERG", .Name = "Bridge"});
         AddRow(*project, {.PlanDate = Today(), .PlanInvNr = -1, .PlanAmount = "1000"});
         entered(project);
         return code;
       },
       msg::PrepaymentsDue},
      {"an item that nobody supplies", suggestPurchases,
       [](int n) {
         const std::string code = "ROPE-OF-NO-SUPPLIER" + std::string(1, 'A' + n);
         entered(Record(ItemVc{.Code = code, .Name = "Rope", .Price = 50, .ItemType = ItemKind::stocked}));
         auto sale = n ? FindLast(OrderVc::By::CustCode, Str<20>("BERG")) : order(code);
         if (n) AddRow(*sale, sold(code)), entered(sale);
         return code;
       },
       msg::NoSupplier},
  };
  work({[&] { logIn("demo", "demo"); }, [&] { expectNamed(cases); }});
}

} // namespace
