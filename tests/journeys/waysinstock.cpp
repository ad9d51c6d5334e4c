// Stock documents, recipes and items have to be the same whether they are typed, sent as text commands, or read from a
// text file (waysin.h).
#include "classes/orders.h"
#include "classes/stock.h"
#include "database/records/records.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ProdVc.h"
#include "registers/RecipeVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "values/SerialMode.h"
#include "waysin.h"
#include "windows/needs.h"

namespace {

// Makes a purchase order for 20 bars, and ten tents in packs of two with a discount. 90 of extra costs are added.
Record<POVc> OrderTents() {
  auto order = NewRecord<POVc>();
  order->VECode = "502", order->OKFlag = 1, order->AddOn = "90";
  AddRow(*order, {.RowKind = 1, .ItemCode = "BAR", .Qty = 20, .Price = 9, .Sum = 180, .VATCode = "1"});
  AddRow(*order, {.RowKind = 1, .ItemCode = "TENT3", .Qty = 10, .Price = 4000, .DiscPrc = 5, .UnitFactor = 2});
  EXPECT_EQ(InsertRecord(order), 0);
  return order;
}

// Receives two phones, each with its own serial number.
void ReceivePhones() {
  Record<ItemVc> phone(*Find<ItemVc>("STOVE"));
  phone->Code = "PHONE", phone->SerialMode = SerialMode::oneForEachUnit;
  StoreRecord(phone);
  auto receipt = NewRecord<GoodsInVc>();
  receipt->Location = "MAIN", receipt->OKFlag = 1;
  for (const char *number : {"A", "B"})
    AddRow(*receipt, {.ItemCode = "PHONE", .Qty = 1, .SerialNr = number, .UnitCost = 500});
  EXPECT_EQ(InsertRecord(receipt), 0);
}

Record<OrderVc> Sell(std::initializer_list<const char *> items) {
  auto order = NewRecord<OrderVc>();
  order->CustCode = "1001", order->PayDeal = "30";
  for (const char *item : items)
    AddRow(*order, {.RowKind = 1,
                    .ArtCode = item,
                    .Quant = 4,
                    .Price = 4000,
                    .Sum = 16000,
                    .SalesAcc = "3010",
                    .Spec = "As agreed",
                    .VATCode = "1"});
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

TEST_P(WaysIn, OfDeliveries) {
  using Row = ShipVc::Row;
  ReceivePhones();
  const auto order = Sell({"BOOT-H", "KIT2"}), ofPhones = Sell({"PHONE"});
  const Value ofOrder{&ShipVc::OrderNr, std::to_string(order->SerNr)};
  const auto deliver = [id = order.id] { return CreateRecordFrom(CreateFrom::deliveryFromOrder, id); };
  comeInAlike(
      ShipmentClass,
      {{.name = "of a whole order", .values = {ofOrder}, .change = {0, &Row::Location, "depot"}, .madeFrom = deliver},
       {.name = "of a part",
        .values = {ofOrder,
                   {0, &Row::ItemCode, "BOOT-H"},
                   {0, &Row::Qty, "2"},
                   {1, &Row::ItemCode, "KIT2"},
                   {1, &Row::Qty, "1"}},
        .change = {0, &Row::Qty, "3"},
        .madeFrom = deliver},
       {.name = "of units with numbers",
        .values = {{&ShipVc::OrderNr, std::to_string(ofPhones->SerNr)},
                   {0, &Row::ItemCode, "PHONE"},
                   {0, &Row::Qty, "1"},
                   {0, &Row::SerialNr, "B"},
                   {1, &Row::ItemCode, "PHONE"},
                   {1, &Row::Qty, "1"},
                   {1, &Row::SerialNr, "A"}},
        .change = {&ShipVc::Comment, "By hand"},
        .madeFrom = [id = ofPhones.id] { return CreateRecordFrom(CreateFrom::deliveryFromOrder, id); }}});
}

TEST_P(WaysIn, OfStockMovements) {
  using Movement = StockMovVc;
  using Row = StockMovVc::Row;
  const Value twoTents{0, &Row::Qty, "2"};
  const std::vector<Value> header = {
      {&Movement::TransDate, "2026-06-03"}, {&Movement::FrLocation, "main"}, {&Movement::ToLocation, "depot"}};
  const auto with = [&](std::initializer_list<Value> more) {
    auto values = header;
    values.insert(values.end(), more);
    return values;
  };
  comeInAlike(StockMoveClass, {{.name = "with a surcharge",
                                .values = with({{0, &Row::ItemCode, "tent3"},
                                                {0, &Row::Qty, "1"},
                                                {0, &Row::AddOn, "10%"},
                                                {1, &Row::ItemCode, "bar"},
                                                {1, &Row::Qty, "30"}}),
                                .change = twoTents},
                               {.name = "at a cost in euros",
                                .values = with({{&Movement::CurncyCode, "eur"},
                                                {0, &Row::ItemCode, "tent3"},
                                                {0, &Row::Qty, "1"},
                                                {0, &Row::NewCost, "250"},
                                                {1, &Row::ItemCode, "tent3"},
                                                {1, &Row::Qty, "3"}}),
                                .change = {&Movement::TransDate, "2026-03-03"}}});
}

TEST_P(WaysIn, OfStockIssues) {
  using Issue = StockOutVc;
  using Row = StockOutVc::Row;
  comeInAlike(StockIssueClass, {{.name = "of goods",
                                 .values = {{&Issue::TransDate, "2026-06-03"},
                                            {&Issue::Account, "4010"},
                                            {0, &Row::ItemCode, "tent3"},
                                            {0, &Row::Qty, "1"},
                                            {1, &Row::ItemCode, "kit2"},
                                            {1, &Row::Qty, "2"},
                                            {1, &Row::Account, "5460"}},
                                 .change = {0, &Row::Qty, "2"}}});
}

TEST_P(WaysIn, OfProductions) {
  using Production = ProdVc;
  using Row = ProdVc::Row;
  comeInAlike(ProductionClass, {{.name = "by a recipe",
                                 .values = {{&Production::TransDate, "2026-06-03"}, {&Production::Recipe, "cookset"}},
                                 .change = {&Production::ProdQty, "2"}},
                                {.name = "of which more was used",
                                 .values = {{&Production::Recipe, "cookset"},
                                            {&Production::ProdQty, "3"},
                                            {0, &Row::ItemCode, "STOVE"},
                                            {0, &Row::UseQty, "1"},
                                            {1, &Row::ItemCode, "GAS"},
                                            {1, &Row::UseQty, "4"},
                                            {2, &Row::ItemCode, "COOKSET"},
                                            {2, &Row::MakeQty, "1"}},
                                 .change = {1, &Row::UseQty, "3"}},
                                {.name = "without one",
                                 .values = {{0, &Row::ItemCode, "bar"},
                                            {0, &Row::UseQty, "10"},
                                            {1, &Row::ItemCode, "tent3"},
                                            {1, &Row::MakeQty, "1"}},
                                 .change = {0, &Row::UseQty, "12"}}});
}

TEST_P(WaysIn, OfRecipes) {
  using Row = RecipeVc::Row;
  comeInAlike(RecipeClass, {{.name = "with its labour",
                             .values = {{&RecipeVc::Code, "pair"},
                                        {&RecipeVc::Name, "Two tents"},
                                        {0, &Row::ItemCode, "tent3"},
                                        {0, &Row::UseQty, "2"},
                                        {1, &Row::ItemCode, "bar"},
                                        {1, &Row::UseQty, "4"},
                                        {1, &Row::ExtraCost, "1.5"}},
                             .change = {0, &Row::UseQty, "3"}}});
}

TEST_P(WaysIn, OfItems) {
  comeInAlike(ItemClass, {{.name = "with a price",
                           .values = {{&ItemVc::Code, "rope"},
                                      {&ItemVc::Name, "Rope"},
                                      {&ItemVc::Price, "80"},
                                      {&ItemVc::CostPrice, "40"}},
                           .change = {&ItemVc::Price, "90"}}});
}
