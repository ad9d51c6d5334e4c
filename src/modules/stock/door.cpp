#include "modules/stock/door.h"

void JoinStock() {
  AddRules(ItemRules());
  AddRules(GoodsReceiptRules());
  AddRules(ShipmentRules());
  AddRules(StockMovementRules());
  AddRules(ProductionRules());
  AddActions(ShipmentActions());
  AddActions(GoodsReceiptActions());
  AddWorks(ShipmentWorks());
  AddWorks(GoodsReceiptWorks());
  AddWindowRules(StockWindowRules());
  AddWindowRules(GoodsReceiptWindowRules());
  AddRecordCommands(StockCommands());
}
