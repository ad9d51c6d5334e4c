// What Print and the menu items do in the stock windows.
#include "classes/maintenances.h"
#include "classes/orders.h"
#include "classes/stock.h"
#include "ledger/records/actionnumbers.h"
#include "lists/documents.h"
#include "modules/stock/door.h"
#include "registers/ShipVc.h"

using namespace command;

namespace {

void PrintDelivery(Window window) {
  const int document = Shown<ShipVc>(window).OKFlag ? DocType::deliveryNote : DocType::pickingList;
  Do(window, MarkedDocument{document, RecordActions::printShipment});
}

} // namespace

std::span<const ClassCommand> StockCommands() {
  using namespace CreateFrom;
  static const ClassCommand commands[] = {
      {ItemListClass, 1, Act{RecordActions::reportItem}},
      {ItemPickClass, 1, Act{RecordActions::reportItem}},
      {ItemClass, 2, Act{RecordActions::reportItem, true}},
      {GoodsInListClass, printItem, Act{RecordActions::printGoodsReceipt}},
      {GoodsInListClass, 1, Act{RecordActions::approveGoodsReceipt}},
      {GoodsInClass, printItem, Document{DocType::goodsReceipt}},
      {GoodsInClass, 1, Labels{-28}},
      {GoodsInClass, 2, Open{JobReceiptPriceClass}},
      {ShipmentListClass, printItem, Act{RecordActions::printShipment}},
      {ShipmentListClass, 1, Act{RecordActions::approveShipment}},
      {ShipmentClass, printItem, PrintDelivery},
      {ShipmentClass, 1, Labels{-24}},
      {StockMoveClass, printItem, Document{DocType::stockMovement}},
      {StockMoveClass, 1, WorkOut{stockMovementCosts}},
      {StockIssueClass, printItem, Document{DocType::stockIssue}},
      {ProductionListClass, printItem, Act{RecordActions::printProduction}},
      {ProductionListClass, 2, Open{JobBuildStockClass}},
      {ProductionClass, printItem, Document{DocType::production}},
      {ProductionClass, 1, WorkOut{productionCosts}},
  };
  return commands;
}
