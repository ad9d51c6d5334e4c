#include "reports/stock/door.h"

#include "registers/ItemVc.h"
#include "reports/onscreen.h"

void JoinStockReports() {
  static const Run runs[] = {
      {8, StockList},
      {9, ItemSalesReport},
      {10, PriceList},
      {11, ReorderList},
      {12, ItemList},
      {14, CustomerSalesAndMargin},
      {53, GoodsReceiptJournal},
      {73, ItemTransactions},
      {74, StocktakingList},
      {77, PurchaseSuggestionList},
      {78, Recipes},
      {79, ProductionJournal},
      {80, ItemsThatCanBeProduced},
      {84, SerialNumberHistory},
      {90, ItemPrices},
      {96, StockMovementJournal},
      {98, LocationList},
      {119, RecipesOfItems},
      {168, SalesOfTwoPeriods},
      {176, CustomerSales},
      {177, OrderBacklogByItem},
  };
  reports.add(runs);

  static const RecordAction actions[] = {
      Action<ItemVc>{.number = RecordActions::reportItem,
                     .run = [](ItemVc &item, Recid) { return ShowOnScreen({.rn = 90, .SelText1 = item.Code.view()}); },
                     .whileEdited = Edited::runs},
  };
  AddActions(actions);
}
