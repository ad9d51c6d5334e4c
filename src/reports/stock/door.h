// The door of the reports on items and their stock, and the reports behind it.
#pragma once

#include "output/runs.h"

void JoinStockReports();

// what there is
void ItemList(const RcVc &spec);
void PriceList(const RcVc &spec);
void ItemPrices(const RcVc &spec);
void LocationList(const RcVc &spec);
void Recipes(const RcVc &spec);
void RecipesOfItems(const RcVc &spec);

// what is in stock, and what lacks
void StockList(const RcVc &spec);
void StocktakingList(const RcVc &spec);
void ReorderList(const RcVc &spec);
void PurchaseSuggestionList(const RcVc &spec);
void ItemsThatCanBeProduced(const RcVc &spec);
void OrderBacklogByItem(RcVc &spec);

// what has happened
void ItemTransactions(const RcVc &spec);
void SerialNumberHistory(const RcVc &spec);
void GoodsReceiptJournal(const RcVc &spec);
void StockMovementJournal(const RcVc &spec);
void ProductionJournal(const RcVc &spec);

// what was sold
void ItemSalesReport(const RcVc &spec);
void SalesOfTwoPeriods(const RcVc &spec);
void CustomerSalesAndMargin(const RcVc &spec);
void CustomerSales(const RcVc &spec);
