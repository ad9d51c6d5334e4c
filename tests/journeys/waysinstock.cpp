// Stock documents come in alike.
#include "classes/stock.h"
#include "database/records/records.h"
#include "registers/GoodsInVc.h"
#include "registers/POVc.h"
#include "waysin.h"
#include "windows/needs.h"

namespace {

// Ten tents in packs of two, with a discount, and freight on top of it all.
Record<POVc> OrderTents() {
  auto order = NewRecord<POVc>();
  order->VECode = "502", order->OKFlag = 1, order->AddOn = "90";
  AddRow(*order, {.RowKind = 1, .ItemCode = "BAR", .Qty = 20, .Price = 9, .Sum = 180, .VATCode = "1"});
  AddRow(*order, {.RowKind = 1, .ItemCode = "TENT3", .Qty = 10, .Price = 4000, .DiscPrc = 5, .UnitFactor = 2});
  EXPECT_EQ(InsertRecord(order), 0);
  return order;
}

} // namespace

TEST_P(WaysIn, OfGoodsReceipts) {
  using In = GoodsInVc;
  using Row = GoodsInVc::Row;
  const auto order = OrderTents();
  const Value fiveTents{0, &Row::Qty, "5"};
  comeInAlike(
      GoodsInClass,
      {{.name = "without a price",
        .values = {{&In::TransDate, "2026-06-03"}, {0, &Row::ItemCode, "tent3"}, {0, &Row::Qty, "2"}},
        .change = fiveTents},
       {.name = "in euros, with VAT and freight",
        .values = {{&In::TransDate, "2026-06-03"},
                   {&In::CurncyCode, "eur"},
                   {&In::InclVAT, "1"},
                   {0, &Row::ItemCode, "tent3"},
                   {0, &Row::Qty, "2"},
                   {0, &Row::Price, "250"},
                   {1, &Row::ItemCode, "bar"},
                   {1, &Row::Qty, "30"},
                   {1, &Row::AddOn1, "10%"},
                   {&In::ExtraCost1, "100"}},
        .change = fiveTents},
       {.name = "with what a unit has cost",
        .values = {{0, &Row::ItemCode, "tent3"}, {0, &Row::Qty, "2"}, {0, &Row::UnitCost, "2500"}},
        .change = {0, &Row::UnitCost, "2600"}},
       {.name = "of an order",
        .values = {{&In::PONr, std::to_string(order->SerNr)},
                   {0, &Row::ItemCode, "BAR"},
                   {0, &Row::Qty, "20"},
                   {1, &Row::ItemCode, "TENT3"},
                   {1, &Row::Qty, "10"}},
        .change = fiveTents,
        .madeFrom = [id = order.id] { return CreateRecordFrom(CreateFrom::goodsReceiptFromPurchaseOrder, id); }}});
}
