// Fixture: the company of selling.h, with a stock at the locations MAIN and SHOP. Goods at SHOP are on the account
// 1465. Each UNIT has its own serial number. All stock documents are posted.
#pragma once

#include "modules/selling.h"

#include "blocks/CostAccBlock.h"
#include "ledger/stock/quantities.h"
#include "modules/stock/door.h"
#include "registers/LocationVc.h"
#include "values/SerialMode.h"

class Stock : public Selling {
protected:
  Stock() {
    for (const auto rules : {ShipmentRules, StockMovementRules, StockIssueRules, ProductionRules}) AddRules(rules());
    for (const auto works : {StockMovementWorks, ProductionWorks}) AddWorks(works());
    AddWindowRules(StockWindowRules());
    for (const char *account : {"1465", "5910"}) Books::addAccount(account);
    Change<PostingBlock>([](auto &posted) { posted.PostShipment = posted.PostStockMove = posted.PostStockIssue = 1; });
    Change<CostAccBlock>([](auto &costs) { costs.CostAcc = "4010"; });
    Change<RoundOffBlock>([](auto &rounding) { rounding.CostRounding = 2; });
    Put(LocationVc{.Code = "MAIN"});
    Put(LocationVc{.Code = "SHOP", .StockAcc = "1465"});
    Put(ItemVc{.Code = "UNIT", .ItemType = ItemKind::stocked, .SerialMode = SerialMode::oneForEachUnit});
  }
  static void keepCostsPerLocation() { RememberedSettings<CostAccBlock>().CostPerLocation = 1; }

  // An approved document that is not stored yet.
  template <class T> static Record<T> documentOf(const std::vector<typename T::Row> &rows) {
    auto document = NewRecord<T>();
    document->TransDate = D(2005, 3, 1);
    document->OKFlag = 1;
    for (const auto &row : rows) AddRow(*document, row);
    return document;
  }
  static Record<StockMovVc> movementOf(const std::vector<StockMovVc::Row> &rows) {
    auto movement = documentOf<StockMovVc>(rows);
    movement->FrLocation = "MAIN", movement->ToLocation = "SHOP";
    return movement;
  }
  static Record<StockOutVc> issueOf(const std::vector<StockOutVc::Row> &rows) {
    auto issue = documentOf<StockOutVc>(rows);
    issue->Account = "5910";
    return issue;
  }
  static Record<ProdVc> productionOf(int times, const std::vector<ProdVc::Row> &rows) {
    auto production = documentOf<ProdVc>(rows);
    production->ProdQty = times;
    return production;
  }
  static void putRecipe(std::string_view code, const std::vector<RecipeVc::Row> &rows) {
    Record<RecipeVc> recipe(RecipeVc{.Code = code, .ProdQty = 1});
    for (const auto &row : rows) AddRow(*recipe, row);
    StoreRecord(recipe);
  }

  // Tries to store the record. Returns the message that refuses it, or 0.
  template <class T> static int refusal(Record<T> record) {
    shownMessages.clear();
    return (record ? UpdateRecord(record) : InsertRecord(record)) ? shownMessages.at(0).number : 0;
  }
  template <class T> static Record<T> entered(Record<T> record) {
    EXPECT_EQ(record ? UpdateRecord(record) : InsertRecord(record), 0)
        << (shownMessages.empty() ? 0 : shownMessages.back().number);
    return record;
  }
  static std::vector<std::string> posted(std::int16_t source, std::int32_t number) {
    return RowsAsText(*Find<TransactionVc>(source, number));
  }
};
