#include "modules/stock/door.h"

void JoinStock() {
  AddRules(ItemRules());
  AddRules(GoodsReceiptRules());
  AddRules(ShipmentRules());
  AddRules(ShippedOrderRules());
  AddRules(StockMovementRules());
  AddRules(StockIssueRules());
  AddRules(ProductionRules());
  AddRules(RecipeRules());
  AddActions(ShipmentActions());
  AddActions(GoodsReceiptActions());
  AddWorks(ShipmentWorks());
  AddWorks(GoodsReceiptWorks());
  AddWorks(StockMovementWorks());
  AddWorks(ProductionWorks());
  maintenances.add(CostMaintenances());
  batchJobs.add(CostBatchJobs());
  AddWindowRules(StockWindowRules());
  AddWindowRules(GoodsReceiptWindowRules());
  AddRecordCommands(StockCommands());
}
