// Declares the reports on items and their stock, and JoinStockReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinStockReports();

// items, prices, locations and recipes
void ItemList(const RcVc &spec);
void PriceList(const RcVc &spec);
void ItemPrices(const RcVc &spec);
void LocationList(const RcVc &spec);
void Recipes(const RcVc &spec);
void RecipesOfItems(const RcVc &spec);

// stock, and what to order or to produce
void StockList(const RcVc &spec);
void StocktakingList(const RcVc &spec);
void ReorderList(const RcVc &spec);
void PurchaseSuggestionList(const RcVc &spec);
void ItemsThatCanBeProduced(const RcVc &spec);
void OrderBacklogByItem(RcVc &spec);

// changes of the stock
void ItemTransactions(const RcVc &spec);
void SerialNumberHistory(const RcVc &spec);
void GoodsReceiptJournal(const RcVc &spec);
void StockMovementJournal(const RcVc &spec);
void ProductionJournal(const RcVc &spec);

// sales
void ItemSalesReport(const RcVc &spec);
void SalesOfTwoPeriods(const RcVc &spec);
void CustomerSalesAndMargin(const RcVc &spec);
void CustomerSales(const RcVc &spec);
