// Typing items, recipes, deliveries, stock issues, stock movements and productions.
#include "classes/maintenances.h"
#include "classes/orders.h"
#include "classes/purchase.h"
#include "classes/stock.h"
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "ledger/stock/recipes.h"
#include "ledger/typing/businesscalls.h"
#include "messages/Sales.h"
#include "modules/purchase/purchaseorders.h"
#include "modules/stock/door.h"
#include "modules/stock/productions.h"
#include "modules/stock/stockmovements.h"
#include "registers/StockOutVc.h"
#include "windows/frame/commands.h"
#include "windows/jobs/jobs.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"

namespace {

// A new record of what a supplier takes for the item, with the item's texts.
void ItemMenuItem(Window, ItemVc &item, int line) {
  constexpr int addSupplier = 1;
  if (line != addSupplier) return;
  const Window window = OpenWindowOfClass(ItemSupplierClass, {.another = true});
  if (!NewRecordInWindow(window)) return;
  auto &offer = Shown<ItemSupplierVc>(window);
  offer.ItemCode = item.Code;
  offer.Description = item.Name.view();
  offer.PurchPrice = PriceFromCost(item.CostPrice, item, item.UnitFactor);
  offer.UnitFactor = m4val::blank();
  offer.MinOrdQty = offer.OrdThreshold = 1;
  for (const ItemVc::Row &text : RowsOf(item)) AddRow(offer, {.Spec = text.Spec.view()});
  FocusField(window, FieldNumber(window, &ItemSupplierVc::VECode));
}

// ---- recipes ----------------------------------------------------------------------------------------------------------

void ShowSums(Window window, RecipeVc &recipe, int = 0) {
  SumRows(recipe);
  InvalidateWindowRecord(window);
}

void RecipeFieldStored(Window window, RecipeVc &recipe, FieldRef field, bool changed) {
  if (!changed) return;
  if (field == &RecipeVc::Row::ItemCode) {
    RecipeVc::Row &row = RowsOf(recipe)[field.row];
    if (const auto item = Find<ItemVc>(row.ItemCode)) row.Spec = item->Name, row.UnitCost = item->CostPrice;
  }
  ShowSums(window, recipe);
}

// ---- deliveries -------------------------------------------------------------------------------------------------------

void ProposeQuantity(const ShipVc &shipment, ShipVc::Row &row) {
  Record<ShipVc> alone;
  alone->Location = shipment.Location;
  AddRow(*alone, row);
  SetShipmentCosts(*alone);
  if (!alone.rows().empty()) row = alone.rows()[0];
}

// Another location has another stock to deliver from.
void ShipmentFieldStored(Window window, ShipVc &shipment, FieldRef field, bool changed) {
  if (!changed) return;
  if (field == &ShipVc::Location) SetShipmentCosts(shipment);
  if (field == &ShipVc::Row::Location) ProposeQuantity(shipment, RowsOf(shipment)[field.row]);
  if (field == &ShipVc::Row::Qty)
    if (const ShipVc::Row &row = RowsOf(shipment)[field.row]; row.Qty > row.ToShipQty)
      ShowLangMessage(msg::QuantityAboveOrder);
  InvalidateWindowRecord(window);
}

// ---- stock issues -----------------------------------------------------------------------------------------------------

// An item that is typed brings its name. False when something else was typed, or there is no such item.
template <class T> bool TakeItemName(Window window, T &document, FieldRef field, bool changed) {
  if (field != &T::Row::ItemCode) return false;
  const auto &row = RowsOf(document)[field.row];
  if (row.ItemCode.empty() || (!changed && !row.Spec.empty())) return false;
  const auto item = Find<ItemVc>(row.ItemCode);
  item ? SetCell(window, field.row, &T::Row::Spec, item->Name.view()) : desktop->machine.beep();
  return bool(item);
}

void IssueFieldStored(Window window, StockOutVc &issue, FieldRef field, bool changed) {
  if (!TakeItemName(window, issue, field, changed) || !changed) return;
  StockOutVc::Row &row = RowsOf(issue)[field.row];
  row.Recipe = RecipeOfSale(*Find<ItemVc>(row.ItemCode));
  InvalidateWindowRecord(window);
}

// ---- stock movements --------------------------------------------------------------------------------------------------

// The rows above it take the older goods. They keep what was typed there.
void WorkOutCosts(StockMovVc &movement, int place) {
  StockMovVc::Row &row = RowsOf(movement)[place];
  if (row.ItemCode.empty() || row.Qty.isBlank()) return;
  Record<StockMovVc> all(movement);
  WorkOutRecord(CreateFrom::stockMovementCosts, all.buffer());
  if (place < std::ssize(all.rows())) row = all.rows()[place];
}

// A cost that was typed is one in the currency; one that was worked out stays the same in home currency.
void TakeRate(StockMovVc &movement) {
  const StockMovVc before = movement;
  movement.ExchRate = GetExchangeRate(movement.CurncyCode, movement.TransDate);
  for (StockMovVc::Row &row : RowsOf(movement))
    if (HasWorkedOutCost(before, row)) row.NewCost = NewCostOf(movement, row);
}

void MovementFieldStored(Window window, StockMovVc &movement, FieldRef field, bool changed) {
  using Row = StockMovVc::Row;
  const bool isItem = TakeItemName(window, movement, field, changed);
  if (!changed) return;
  if (field == &StockMovVc::CurncyCode || field == &StockMovVc::TransDate) TakeRate(movement);
  if (isItem || field == &Row::Qty) WorkOutCosts(movement, field.row);
  if (field == &Row::NewCost) RowsOf(movement)[field.row].AddOn.clear();
  if (field == &Row::AddOn || field == &Row::OldCost) {
    Row &row = RowsOf(movement)[field.row];
    row.NewCost = NewCostOf(movement, row);
  }
  InvalidateWindowRecord(window);
}

// ---- productions ------------------------------------------------------------------------------------------------------

void ProductionFieldStored(Window window, ProdVc &production, FieldRef field, bool changed) {
  if (!changed) return;
  TakeItemName(window, production, field, changed);
  if (field != &ProdVc::Recipe) return;
  LoadRecipeRows(production) ? InvalidateWindowRecord(window) : desktop->machine.beep();
}

// ---- prices from a goods receipt --------------------------------------------------------------------------------------

void ProposePriceUpdate(Window window, RcVc &spec) {
  const Window owner = WindowOwner(window);
  spec.SerFrom = WindowRegister(owner) == GoodsInVc::number ? Shown<GoodsInVc>(owner).SerNr : -1;
  spec.Opt2 = spec.Opt3 = 1;
}

bool StartPriceUpdate(Window window, RcVc &) { return StartBatchJob(window, BatchJob::pricesFromGoodsReceipt); }

} // namespace

std::span<const WindowRules> StockWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ItemVc>{.windowClass = ItemClass, .menuItem = ItemMenuItem},
      WindowRulesFor<RecipeVc>{.windowClass = RecipeClass, .fieldStored = RecipeFieldStored, .rowsChanged = ShowSums},
      WindowRulesFor<ShipVc>{.windowClass = ShipmentClass, .fieldStored = ShipmentFieldStored},
      WindowRulesFor<StockOutVc>{.windowClass = StockIssueClass, .fieldStored = IssueFieldStored},
      WindowRulesFor<StockMovVc>{.windowClass = StockMoveClass, .fieldStored = MovementFieldStored},
      WindowRulesFor<ProdVc>{.windowClass = ProductionClass, .fieldStored = ProductionFieldStored},
      WindowRulesFor<RcVc>{.windowClass = JobReceiptPriceClass,
                           .beforeDefaultAction = StartPriceUpdate,
                           .afterOpen = ProposePriceUpdate},
  };
  return rules;
}
