// Typing items, recipes, deliveries and stock issues.
#include "core/services.h"
#include "ledger/money/rowsums.h"
#include "ledger/typing/businesscalls.h"
#include "messages.h"
#include "modules/stock/door.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/StockOutVc.h"
#include "windows/classes.h"
#include "windows/frame/commands.h"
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
  offer.PurchPrice = item.CostPrice;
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

void IssueFieldStored(Window window, StockOutVc &issue, FieldRef field, bool changed) {
  if (field != &StockOutVc::Row::ItemCode) return;
  const StockOutVc::Row &row = RowsOf(issue)[field.row];
  if (row.ItemCode.empty() || (!changed && !row.Spec.empty())) return;
  if (const auto item = Find<ItemVc>(row.ItemCode))
    SetCell(window, field.row, &StockOutVc::Row::Spec, item->Name.view());
  else
    desktop->machine.beep();
}

} // namespace

std::span<const WindowRules> StockWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ItemVc>{.windowClass = ItemClass, .menuItem = ItemMenuItem},
      WindowRulesFor<RecipeVc>{.windowClass = RecipeClass, .fieldStored = RecipeFieldStored, .rowsChanged = ShowSums},
      WindowRulesFor<ShipVc>{
          .windowClass = ShipmentClass, .fieldStored = ShipmentFieldStored},
      WindowRulesFor<StockOutVc>{.windowClass = StockIssueClass, .fieldStored = IssueFieldStored},
  };
  return rules;
}
