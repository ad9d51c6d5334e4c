// Stock movements, stock issues and productions, and the cost of goods in other documents.
#include "modules/stock.h"

#include "blocks/ControlAccBlock.h"
#include "blocks/LockDatesBlock.h"
#include "classes/stock.h"
#include "ledger/stock/stockcost.h"
#include "ledger/stock/stockvalue.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Stock.h"
#include "output/questions.h"
#include "output/runs.h"
#include "registers/ExchRateVc.h"
#include "registers/ObjectVc.h"
#include "support/typing.h"
#include "texts/NeededRecords.h"
#include "texts/Program.h"
#include "values/PostedCost.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/windowrecord.h"

using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

// In stock are ten A at 30, ten A at 50, ten B at 7, and a UNIT at 100 with the serial number U1.
class StockDocuments : public Stock {
protected:
  StockDocuments() {
    receive("A", 10, 30);
    receive("A", 10, 50);
    receive("B", 10, 7);
    receive("UNIT", 1, 100, "U1");
  }
  template <class T> static std::vector<std::string> postedAgain(std::int16_t source, std::int32_t number) {
    DeleteRecordById(Find<TransactionVc>(source, number));
    RcVc spec{.Opt1 = T::number};
    currentRun.*HasAgreed = 1;
    PostingMaintenances().front().body(spec);
    currentRun = {};
    return posted(source, number);
  }
};

TEST_F(StockDocuments, AMovementTakesTheOldestGoodsAndKeepsWhatTheyCost) {
  keepCostsPerLocation();
  auto movement = entered(movementOf({{.ItemCode = "A", .Qty = 8}, {.ItemCode = "A", .Qty = 4, .NewCost = 45}}));
  const auto rows = ElementsAre("1460 credit 240.00", "1465 debit 240.00", "1460 credit 160.00", "1465 debit 180.00",
                                "6070 credit 20.00");
  EXPECT_THAT(posted(SourceType::stockMovement, 1), rows);
  EXPECT_EQ(FifoCost("A", "SHOP", 12), 420);

  movement->Comment = "Too late", movement->OKFlag = 0, movement.rows()[0].Qty = 1;
  entered(movement);
  EXPECT_EQ(Find<StockMovVc>(1)->Comment, "");
  EXPECT_EQ(GetStockLevel("A", "SHOP").InStock, 12);
  EXPECT_THAT(postedAgain<StockMovVc>(SourceType::stockMovement, 1), rows);
}

TEST_F(StockDocuments, AMovementInACurrencyThatWaitsFollowsTheStock) {
  keepCostsPerLocation();
  auto movement = movementOf({{.ItemCode = "A", .Qty = 5, .AddOn = "10%"}, {.ItemCode = "B", .Qty = 1, .AddOn = "2"}});
  movement->CurncyCode = "USD", movement->ExchRate = 200, movement->OKFlag = 0;
  WorkOutRecord(CreateFrom::stockMovementCosts, movement.buffer());
  EXPECT_EQ(movement.rows()[0].NewCost, "16.5"_m);
  EXPECT_EQ(movement.rows()[1].NewCost, "4.5"_m);
  movement = entered(movement);

  entered(issueOf({{.ItemCode = "A", .Qty = 10}}));
  movement->OKFlag = 1;
  entered(movement);
  EXPECT_THAT(posted(SourceType::stockMovement, 1),
              ElementsAre("1460 credit 250.00", "1465 debit 275.00", "1460 credit 7.00", "1465 debit 9.00",
                          "6070 credit 27.00"));
  EXPECT_EQ(FifoCost("A", "SHOP", 5), 275);
}

TEST_F(StockDocuments, AnIssuePostsWhatItsRowsCostWhereTheyLay) {
  Put(ObjectVc{.Code = "P1"});
  entered(movementOf({{.ItemCode = "B", .Qty = 3}}));
  auto issue = issueOf({{.ItemCode = "A", .Qty = 9},
                        {.ItemCode = "KIT", .Qty = 1, .Recipe = "KIT", .Account = "4010"},
                        {.Spec = "Found broken"},
                        {.ItemCode = "B", .Qty = 2, .Location = "SHOP", .Objects = "P1"}});
  issue->OKFlag = 0;
  issue = entered(issue);
  EXPECT_EQ(GetStockLevel("A").InShipments, 11);
  issue->OKFlag = 1;
  entered(issue);
  const auto rows = ElementsAre("5910 debit 270.00", "4010 debit 87.00", "5910/P1 debit 14.00", "1460 credit 357.00",
                                "1465 credit 14.00");
  EXPECT_THAT(posted(SourceType::stockIssue, 1), rows);
  EXPECT_THAT(postedAgain<StockOutVc>(SourceType::stockIssue, 1), rows);

  ControlAccBlock control[] = {{.Kind = 1, .AccNumber = "4010"}};
  StoreBlock(ControlAccBlock::number, control, sizeof control);
  Change<SalesAccBlock>([](auto &settings) { settings.CtrlClosed = 1; });
  EXPECT_EQ(refusal(issueOf({{.ItemCode = "A", .Qty = 1, .Account = "4010"}})), msg::ControlAccount);
  EXPECT_EQ(refusal(issueOf({{.ItemCode = "A", .Qty = 1, .Objects = "P2"}})), msg::UnknownObjects);
}

TEST_F(StockDocuments, GoodsLeaveTheStockAccountWithTheObjectsTheyCameWith) {
  AddRules(GoodsReceiptRules());
  Change<PostingBlock>([](auto &posting) { posting.PostGoodsIn = 1; });
  Change<SalesAccBlock>([](auto &accounts) { accounts.GoodsInAcc = "2440"; });
  Change<ItemGroupVc>("GOODS", [](auto &group) { group.CostMode = PostedCost::stockValue; });
  Put(ItemVc{.Code = "SAW", .Objects = "TOOLS", .ItemType = ItemKind::stocked, .Group = "GOODS"});
  receive("SAW", 3, 20);
  entered(issueOf({{.ItemCode = "SAW", .Qty = 1}}));
  stored(invoiceOf({sold("SAW", 1, 50)}));
  auto shipment = NewRecord<ShipVc>();
  shipment->CustCode = "ACME", shipment->ShipDate = D(2005, 3, 1), shipment->OKFlag = 1;
  AddRow(*shipment, {.OrdRow = -1, .ItemCode = "SAW", .ToShipQty = 1, .Qty = 1});
  entered(shipment);
  std::map<std::string, m4val> left;
  for (auto &transaction : Walk<TransactionVc>())
    for (const auto &row : transaction.rows())
      if (row.Account == "1460") left[row.Objects.str()] += row.Debit - row.Credit;
  EXPECT_THAT(left, ElementsAre(testing::Pair("TOOLS", 0)));
}

TEST_F(StockDocuments, WhatIsProducedCostsWhatWentIn) {
  Put(ItemVc{.Code = "SET", .ItemType = ItemKind::stocked});
  auto production = productionOf(3, {{.ItemCode = "A", .UseQty = 2},
                                     {.ItemCode = "A", .UseQty = 2, .ExtraCost = 10},
                                     {.ItemCode = "SET", .MakeQty = 10}});
  auto two = production;
  AddRow(*two, {.ItemCode = "B", .MakeQty = 1});
  WorkOutRecord(CreateFrom::productionCosts, two.buffer());
  EXPECT_EQ(two.rows()[0].UnitCost, 0) << "of two things that are made nobody knows the shares";

  WorkOutRecord(CreateFrom::productionCosts, production.buffer());
  entered(production);
  EXPECT_EQ(M4ValRound(FifoCost("SET", "", 30), 2), 10 * 30 + 2 * 50 + 3 * 10);
  EXPECT_EQ(Find<ProdVc>(1)->Status, TickInLists);

  entered(productionOf(1, {{.ItemCode = "A", .UseQty = 1}, {.ItemCode = "SET", .MakeQty = 1}}));
  EXPECT_EQ(Find<ProdVc>(2).rows()[1].UnitCost, 50) << "whoever approves it need not price it first";
}

// Two A at 30 are made into two units with serial numbers and a set. The cost prices of these add up to more than 60,
// so the 60 are shared out in the same proportion.
TEST_F(StockDocuments, AProductionKeepsTheValueOfTheStock) {
  Put(ItemVc{.Code = "SET", .ItemType = ItemKind::stocked});
  Change<ItemVc>("UNIT", [](auto &unit) { unit.CostPrice = 70; });
  putRecipe("LAMPS", {{.ItemCode = "A", .UseQty = 2, .MakeQty = Blank, .UnitCost = 1},
                      {.ItemCode = "UNIT", .UseQty = Blank, .MakeQty = 2},
                      {.ItemCode = "SET", .UseQty = Blank, .MakeQty = 1, .UnitCost = 35}});
  const auto worth = [] {
    m4val sum;
    for (const char *item : {"A", "UNIT", "SET"}) sum += ValueOfStock(item).value;
    return sum;
  };
  const auto make = [](const char *first, const char *second, const m4val &typed) {
    auto draft = productionOf(1, {});
    draft->Recipe = "LAMPS", draft->OKFlag = 0;
    draft = entered(draft);
    draft->OKFlag = 1, draft.rows()[1].SerialNr = first, draft.rows()[2].SerialNr = second;
    if (!typed.isBlank()) draft.rows()[3].UnitCost = typed;
    return entered(draft);
  };
  const auto costs = [](const Record<ProdVc> &production) {
    std::vector<m4val> all;
    for (const ProdVc::Row &row : production.rows()) all.push_back(row.UnitCost);
    return all;
  };
  const m4val before = worth();
  const auto made = make("L1", "L2", Blank);
  EXPECT_THAT(costs(made), ElementsAre(30, 24, 24, 12));
  EXPECT_THAT(costs(make("L3", "L4", 40)), ElementsAre(30, 10, 10, 40)) << "what was typed stays";
  EXPECT_EQ(worth(), before);

  entered(issueOf({{.ItemCode = "A", .Qty = 10}})); // six of 30 and four of 50
  const m4val left = worth();
  Record<ProdVc> back(*made);
  back->SerNr = -1, back->ProdQty = -1;
  EXPECT_THAT(costs(entered(back)), ElementsAre(30, 24, 24, 12));
  EXPECT_EQ(ValueOfStock("A").value, 6 * 50 + 2 * 30);
  EXPECT_EQ(worth(), left);
}

TEST_F(StockDocuments, AnItemWithGoodsKeepsItsTypeAndGetsNoNumbers) {
  AddRules(ItemRules());
  const auto withField = [](std::string_view code, auto field, std::int16_t value) {
    auto item = Find<ItemVc>(code);
    (*item).*field = value;
    return item;
  };
  EXPECT_EQ(refusal(withField("A", &ItemVc::ItemType, ItemKind::plain)), texts::NeededRecords::GoodsOfThisType);
  EXPECT_EQ(refusal(withField("A", &ItemVc::SerialMode, SerialMode::oneForABatch)),
            texts::NeededRecords::GoodsWithoutNumber);
  for (const auto mode : {SerialMode::none, SerialMode::oneForEachUnit})
    EXPECT_EQ(refusal(withField("UNIT", &ItemVc::SerialMode, mode)), 0) << "its number is still known";
  entered(issueOf({{.ItemCode = "A", .Qty = 20}}));
  EXPECT_EQ(refusal(withField("A", &ItemVc::SerialMode, SerialMode::oneForABatch)), 0);
  EXPECT_EQ(refusal(withField("A", &ItemVc::ItemType, ItemKind::plain)), 0);
}

TEST_F(StockDocuments, AreRefusedForWhatTheStockDoesNotHave) {
  Change<StockBlock>([](auto &stock) { stock.CheckStockOnApproval = 1; });
  AddRules(RecipeRules());
  const auto recipeOf = [](const RecipeVc::Row &row) {
    Record<RecipeVc> recipe(RecipeVc{.Code = "NEW"});
    AddRow(*recipe, row);
    return recipe;
  };
  const auto changed = [](auto document, auto field, const auto &value) {
    (*document).*field = value;
    return document;
  };
  const StockMovVc::Row moved{.ItemCode = "UNIT", .Qty = 1, .SerialNr = "U1"}, eleven{.ItemCode = "A", .Qty = 11};
  const ProdVc::Row made{.ItemCode = "UNIT", .MakeQty = 1, .SerialNr = "U2"};
  const std::pair<int, int> cases[] = {
      {refusal(changed(movementOf({moved}), &StockMovVc::FrLocation, "")), msg::UnknownCode},
      {refusal(changed(movementOf({moved}), &StockMovVc::ToLocation, "MOON")), msg::UnknownCode},
      {refusal(movementOf({{.ItemCode = "NONE", .Qty = 1}})), msg::ItemMissing},
      {refusal(movementOf({{.ItemCode = "KIT", .Qty = 1}})), msg::ItemTypeNotAllowed},
      {refusal(movementOf({{.ItemCode = "A", .Qty = -1}})), msg::QuantityNegative},
      {refusal(movementOf({eleven, eleven})), msg::NotEnoughInStock},
      {refusal(changed(movementOf({eleven, eleven}), &StockMovVc::OKFlag, 0)), 0},
      {refusal(movementOf({{.ItemCode = "UNIT", .Qty = 1}})), msg::EnterSerialNumber},
      {refusal(changed(movementOf({moved, moved}), &StockMovVc::OKFlag, 0)), msg::SerialNumberNotInStock},

      {refusal(changed(issueOf({}), &StockOutVc::Location, "MOON")), msg::UnknownCode},
      {refusal(issueOf({{.ItemCode = "A", .Location = "MOON"}})), msg::UnknownCode},
      {refusal(issueOf({{.ItemCode = "NONE"}})), msg::ItemMissing},
      {refusal(issueOf({{.ItemCode = "A", .Qty = 1}, {.ItemCode = "KIT", .Qty = 10, .Recipe = "KIT"}})),
       msg::NotEnoughInStock},
      {refusal(issueOf({{.ItemCode = "A", .Qty = 1, .Location = "SHOP"}})), msg::NotEnoughInStock},
      {refusal(issueOf({{.ItemCode = "UNIT", .SerialNr = "U2", .Qty = 1}})), msg::SerialNumberNotInStock},
      {refusal(issueOf({{.ItemCode = "UNIT", .SerialNr = "U1", .Qty = -1}})), msg::SerialNumberTaken},
      {refusal(issueOf({{.ItemCode = "A", .Qty = 1, .Account = "5999"}})), texts::Program::PleaseNote},

      {refusal(changed(productionOf(1, {made}), &ProdVc::Location, "MOON")), msg::UnknownCode},
      {refusal(productionOf(1, {{.ItemCode = "NONE"}})), msg::UnknownCode},
      {refusal(productionOf(1, {{.ItemCode = "KIT", .UseQty = 1}})), msg::ItemTypeNotAllowed},
      {refusal(productionOf(0, {made})), msg::EnterValue},
      {refusal(productionOf(1, {{.ItemCode = "A"}})), msg::EnterValue},
      {refusal(productionOf(1, {{.ItemCode = "A", .UseQty = 1}})), msg::EnterValue},
      {refusal(productionOf(-1, {{.ItemCode = "B", .UseQty = 1}})), 0},
      {refusal(recipeOf({.ItemCode = "KIT", .UseQty = 1})), msg::ItemTypeNotAllowed},
      {refusal(recipeOf({.ItemCode = "A", .UseQty = 1})), 0},
      {refusal(productionOf(6, {{.ItemCode = "A", .UseQty = 2}, {.ItemCode = "A", .UseQty = 2}})),
       msg::NotEnoughInStock},
      {refusal(productionOf(2, {{.ItemCode = "UNIT", .UseQty = 1, .SerialNr = "U1"}})), msg::SerialNumberNotInStock},
      {refusal(productionOf(1, {with(made, &ProdVc::Row::SerialNr, "U1")})), msg::SerialNumberTaken},
      {refusal(productionOf(2, {made})), msg::SerialNumberQuantity},
      {refusal(changed(productionOf(2, {made}), &ProdVc::OKFlag, 0)), 0},
  };
  for (const auto &one : cases) EXPECT_EQ(one.first, one.second) << "case " << &one - cases;

  Change<LockDatesBlock>([](auto &dates) { dates.LedgerLockDate = D(2005, 3, 1); });
  EXPECT_EQ(refusal(movementOf({moved})), msg::DateLocked);
  Change<StockBlock>([](auto &stock) { stock.LocationRequired = 1; });
  EXPECT_EQ(refusal(issueOf({})), msg::EnterValue);
  EXPECT_EQ(refusal(productionOf(1, {made})), msg::EnterValue);
  EXPECT_EQ(GetStockLevel("A", "MAIN").InStock, 20);
}

TEST_F(StockDocuments, AProductionWithoutAQuantityMakesOne) {
  putRecipe("LAMPS",
            {{.ItemCode = "A", .UseQty = 2, .MakeQty = Blank}, {.ItemCode = "B", .UseQty = Blank, .MakeQty = 1}});
  Change<RecipeVc>("LAMPS", [](auto &recipe) { recipe.ProdQty = Blank; });
  auto production = productionOf(1, {});
  production->ProdQty = Blank, production->Recipe = "LAMPS";
  entered(production);
  EXPECT_EQ(GetStockLevel("B").InStock, 11);
  EXPECT_EQ(FifoCost("B", "", 11), 10 * 7 + 2 * 30);
}

// ---- goods that are bought and sold ---------------------------------------------------------------------------------

TEST_F(StockDocuments, GoodsComeBackAtWhatTheyLeftWith) {
  Change<ItemGroupVc>("GOODS", [](auto &group) { group.CostMode = PostedCost::stockValue; });
  const auto invoice = stored(invoiceOf({sold("A", 10, 100)}));
  EXPECT_THAT(ledger(stored(creditNoteOf(invoice->SerNr, {sold("A", 10, 100)}))),
              testing::Contains("1460 debit 300.00"));
}

TEST_F(StockDocuments, AKitIsPostedAgainAndCreditedAsItWasShipped) {
  Change<PostingBlock>([](auto &posted) { posted.CostAtShipment = 1; });
  Change<CostAccBlock>([](auto &costs) { costs.CostAcc = "5910"; });
  auto shipment = NewRecord<ShipVc>();
  shipment->OrderNr = 7, shipment->ShipDate = D(2005, 3, 1), shipment->Location = "SHOP", shipment->OKFlag = 1;
  AddRow(*shipment, {.OrdRow = -1, .ItemCode = "KIT", .ToShipQty = 2, .Qty = 2, .Recipe = "KIT"});
  entered(shipment);
  EXPECT_THAT(posted(SourceType::shipment, 1),
              ElementsAre("5910 debit 120.00", "1465 credit 134.00", "5910 debit 14.00"));
  entered(issueOf({{.ItemCode = "A", .Qty = 6}, {.ItemCode = "B", .Qty = 8}}));
  EXPECT_THAT(postedAgain<ShipVc>(SourceType::shipment, 1), testing::Contains("1465 credit 134.00"));

  const auto kit = with(sold("KIT", 1, 100), &Row::OrdRow, 0);
  auto invoice = invoiceOf({kit});
  invoice->OrderNr = 7;
  EXPECT_THAT(ledger(stored(creditNoteOf(stored(invoice)->SerNr, {kit}))),
              IsSupersetOf({"5910 credit 67.00", "1465 debit 67.00"}));
}

TEST_F(StockDocuments, AnOldReceiptGoesAfterItsGoodsAndLeavesItsOrderClosed) {
  AddRules(GoodsReceiptRules());
  AddWorks(GoodsReceiptWorks());
  Record<POVc> order(POVc{.SerNr = 1});
  AddRow(*order, {.RowKind = 1, .ItemCode = "B", .Qty = 25, .Price = 100, .Sum = 250, .UnitFactor = 10});
  order = entered(order);
  Record<GoodsInVc> receipt;
  receipt.id = CreateRecordFrom(CreateFrom::goodsReceiptFromPurchaseOrder, order.id);
  ASSERT_TRUE(ReadRecordById(GoodsInVc::number, receipt.id, receipt.buffer()));
  EXPECT_EQ(receipt->Total, 250) << "the price is that of ten";
  receipt->TransDate = D(2005, 2, 20), receipt->OKFlag = 1;
  receipt = entered(receipt);

  Change<LockDatesBlock>([](auto &dates) { dates.DeletionDate = D(2005, 2, 28); });
  entered(issueOf({{.ItemCode = "B", .Qty = 34}}));
  EXPECT_FALSE(MayDeleteRecord(GoodsInVc::number, receipt.buffer(), false));
  entered(issueOf({{.ItemCode = "B", .Qty = 1}}));
  EXPECT_FALSE(MayDeleteRecord(GoodsInVc::number, receipt.buffer(), false)) << "they lay there on that day";
  Change<LockDatesBlock>([](auto &dates) { dates.DeletionDate = D(2005, 3, 31); });
  ASSERT_TRUE(MayDeleteRecord(GoodsInVc::number, receipt.buffer(), false));
  OnRecordDelete(GoodsInVc::number, receipt.buffer());
  EXPECT_EQ(GetStockLevel("B").OnPurchase, 0);
}

TEST_F(StockDocuments, ServicesAreNotCounted) {
  Change<StockBlock>([](auto &stock) { stock.Location = ""; });
  Put(ItemStatusVc{.ItemCode = "WORK"});
  stored(invoiceOf({sold("WORK", 3, 100)}));
  EXPECT_EQ(GetStockLevel("WORK").InStock, 0);
  EXPECT_EQ(GetStockLevelAtDate("WORK", "", D(2005, 1, 1)), 0);
}

// ---- typing in the windows ------------------------------------------------------------------------------------------

class StockWindows : public StockDocuments {
protected:
  template <class T> T &open(int windowClass) {
    window = OpenWindowOfClass(windowClass);
    NewRecordInWindow(window);
    windows.settle();
    return Shown<T>(window);
  }
  void type(const auto &...what) { TypeInto(windows.screen, window, what...); }

  Window window = 0;
};

TEST_F(StockWindows, TheCostsOfAMovementFollowWhatIsTyped) {
  using Moved = StockMovVc::Row;
  Put(ExchRateVc{.CurncyCode = "USD", .ExchRate = 200});
  auto &movement = open<StockMovVc>(StockMoveClass);
  type(&StockMovVc::FrLocation, "main");
  for (const int row : {0, 1}) type(row, &Moved::ItemCode, "a"), type(row, &Moved::Qty, "10");
  EXPECT_EQ(RowsOf(movement)[1].OldCost, 50);
  type(0, &Moved::AddOn, "10%");
  EXPECT_EQ(RowsOf(movement)[0].NewCost, 33);
  type(1, &Moved::AddOn, "2");
  type(1, &Moved::NewCost, "26");
  EXPECT_EQ(RowsOf(movement)[1].AddOn, "");
  type(&StockMovVc::CurncyCode, "usd");
  EXPECT_EQ(RowsOf(movement)[0].NewCost, "16.5"_m);
  EXPECT_EQ(RowsOf(movement)[1].NewCost, 26);
}

// In the recipe, work on a part has a cost (`ExtraCost`). An item that replaces the part gets that cost, too. If the
// item was typed by mistake, it loses the cost again.
TEST_F(StockWindows, TheWorkOfARecipeIsDoneOnWhatReplacesItsPart) {
  using Made = ProdVc::Row;
  Change<RecipeVc>("KIT", [](RecipeVc &kit) { RowsOf(kit)[0].ExtraCost = 45; });
  const Str<20> part = RowsOf(*Find<RecipeVc>("KIT"))[0].ItemCode;
  auto &production = open<ProdVc>(ProductionClass);
  type(&ProdVc::Recipe, "kit");
  type(2, &Made::ItemCode, part.view());
  EXPECT_EQ(RowsOf(production)[2].ExtraCost, 45);
  type(2, &Made::ItemCode, "UNIT");
  EXPECT_TRUE(RowsOf(production)[2].ExtraCost.isZero());
  type(0, &Made::ItemCode, "UNIT");
  EXPECT_EQ(RowsOf(production)[0].ExtraCost, 45);
}

TEST_F(StockWindows, AProductionKeepsItsRowsWithoutARecipe) {
  auto &production = open<ProdVc>(ProductionClass);
  type(&ProdVc::Recipe, "kit");
  type(&ProdVc::Recipe, "none");
  EXPECT_EQ(windows.screen.machine.beeps, 1);
  EXPECT_EQ(RowsOf(production).size(), 2u);
}

} // namespace
