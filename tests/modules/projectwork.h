// Fixture: a company that sells time. Today is 31 March 2005.
//
// ANN and BO work on the project P1 of the customer ACME. An hour of ADVICE is sold at 100, and one of DESIGN at 80. An
// hour costs 40 if ANN works, and 30 if BO does. KM is sold at 2 and costs 1. TRAVEL is sold on with 10 percent markup,
// and has the VAT code 2.
#pragma once

#include "blocks/ProjectSetBlock.h"
#include "ledger/money/amounts.h"
#include "modules/projects/budgets.h"
#include "modules/projects/door.h"
#include "registers/ExchRateVc.h"
#include "registers/ExpenseVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/UserVc.h"
#include "selling.h"

class ProjectWork : public Selling {
protected:
  ProjectWork() {
    company.screen.machine.setClock(2005, 3, 31);
    ForgetRules(); // QuantityRules must be the last ones, as in the program
    for (const auto rules : {InvoiceRules, ProjectRules, ProjectBudgetRules, TimeSheetRules, ProjectWorkRules,
                             ProjectInvoiceRules, ProjectOrderRules, QuantityRules})
      AddRules(rules());
    AddActions(TimeSheetActions());
    AddWorks(ProjectWorks());
    maintenances.add(ProjectMaintenances());
    RememberedSettings<PostingBlock>() = {};
    RememberedSettings<SalesAccBlock>().VATCode0 = "1";
    RememberedSettings<ProjectSetBlock>() = {
        .TimeText = "Work", .OtherText = "Costs", .CodeLabel = "Project", .PrepayItem = "PREPAY"};

    Put(UserVc{.UserCode = "ANN", .UserName = "Ann", .HourCost = 40});
    Put(UserVc{.UserCode = "BO", .UserName = "Bo", .HourCost = 30});
    Put(ItemGroupVc{.Code = "HOURS", .Name = "Consulting"});
    Put(ItemVc{.Code = "ADVICE", .Name = "Advice", .Price = 100, .ItemType = ItemKind::time, .Group = "HOURS"});
    Put(ItemVc{.Code = "DESIGN", .Name = "Design", .Price = 80, .ItemType = ItemKind::time, .Group = "HOURS"});
    Put(ItemVc{.Code = "KM", .Name = "Driving", .Price = 2, .CostPrice = 1});
    Put(ItemVc{.Code = "TRAVEL", .Name = "Travel", .MarkupPct = 10, .VATCode = "2"});
    Put(ItemVc{.Code = "PREPAY", .SalesAcc = "2440"});
    Put(ExchRateVc{"USD", D(2005, 1, 1), 800});
    Put(CustVc{.Code = "YANK", .CurncyCode = "USD"});
    addProject("P1");
  }

  static void addProject(std::string_view code, std::string_view customer = "ACME") {
    Put(ProjectVc{.Code = code, .CustCode = customer, .Name = "Bridge"});
  }

  static TimeSheetVc::Row worked(std::string_view person, std::string_view item, const m4val &quantity, int day = 1,
                                 std::string_view project = "P1") {
    const std::int16_t kind = Find<ItemVc>(item)->ItemType == ItemKind::time ? ItemKind::time : 0;
    return {D(2005, 3, day), person, project, item, quantity, {}, 0, 1, 0, kind};
  }
  static Record<TimeSheetVc> sheetOf(const std::vector<TimeSheetVc::Row> &rows) {
    auto sheet = NewRecord<TimeSheetVc>();
    sheet->OKFlag = 1;
    for (const auto &row : rows) AddRow(*sheet, row);
    return sheet;
  }
  static Record<TimeSheetVc> work(const std::vector<TimeSheetVc::Row> &rows) {
    auto sheet = sheetOf(rows);
    EXPECT_EQ(InsertRecord(sheet), 0);
    return sheet;
  }

  // Stores an approved document of another module. The rules of that module are not loaded, so nothing checks or posts
  // it.
  template <class T> static Record<T> approve(T fields, const std::vector<typename T::Row> &rows) {
    fields.SerNr = CountRecords(T::number) + 1, fields.TransDate = D(2005, 3, 10), fields.OKFlag = 1;
    Record<T> document(fields);
    for (const auto &row : rows) AddRow(*document, row);
    EXPECT_EQ(InsertRecord(document), 0);
    return document;
  }
  static PurchInvVc::Row bought(const m4val &quantity, const m4val &sum) {
    return {.RowKind = 1, .Comment = "Hotel", .Sum = sum, .ItemCode = "TRAVEL", .Qty = quantity, .PRCode = "P1"};
  }

  static BudgetRow planned(std::string_view item, int quantity, int price, int mode = 0, const tLongDate &day = {}) {
    return {.ArtCode = item,
            .Qty = quantity,
            .Price = price,
            .Sum = quantity * price,
            .RateMode = static_cast<std::int16_t>(mode),
            .MilestoneDate = day};
  }
  static void budget(const std::vector<BudgetRow> &rows, std::string_view project = "P1") {
    Record<ProjBudgetVc> budget(ProjBudgetVc{.PRCode = project});
    for (const auto &row : rows) AddRow(*budget, row);
    ASSERT_EQ(InsertRecord(budget), 0);
  }

  // An order for ten A at 50 each, which cost 30 each. `delivered` of them are delivered already.
  static void order(int delivered, std::string_view currency = {}) {
    Record<OrderVc> order(OrderVc{.SerNr = CountRecords(OrderVc::number) + 1,
                                  .OrdDate = D(2005, 3, 5),
                                  .CustCode = "ACME",
                                  .CurncyCode = currency,
                                  .PRCode = "P1"});
    order->ExchRate = GetExchangeRate(currency, order->OrdDate);
    AddRow(*order, {.RowKind = 1,
                    .ArtCode = "A",
                    .Quant = 10,
                    .Price = 50,
                    .Sum = 500,
                    .ShipQty = delivered,
                    .ShipOKQty = delivered,
                    .RowCost = 30,
                    .Margin = MultiplyByRate(500, order->ExchRate) - 300,
                    .VATCode = "1"});
    ASSERT_EQ(InsertRecord(order), 0);
  }

  static void plan(const tLongDate &day, std::string_view amount) {
    Change<ProjectVc>("P1", [&](ProjectVc &project) { AddRow(project, {day, -1, amount}); });
  }
  static void invoicePlan() { WorkOutRecord(CreateFrom::prepaymentFromProject, Find<ProjectVc>("P1").buffer()); }

  static void invoiceProjects(RcVc spec = {}) {
    spec.rn = 9;
    runFailed = false;
    maintenances.run(spec);
  }
};
