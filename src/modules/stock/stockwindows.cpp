// The windows of items, recipes, deliveries, stock issues, stock movements and productions. The rules that run when the
// user types a field are in the files of the registers.
#include "classes/maintenances.h"
#include "classes/orders.h"
#include "classes/purchase.h"
#include "classes/stock.h"
#include "core/services.h"
#include "messages/Sales.h"
#include "modules/purchase/purchaseorders.h"
#include "modules/stock/door.h"
#include "modules/stock/productions.h"
#include "registers/GoodsInVc.h"
#include "registers/RecipeVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "windows/frame/commands.h"
#include "windows/jobs/jobs.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"

namespace {

// Opens a new record with the purchase terms of a supplier for this item, and fills in the item's price and texts.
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

void SumUpRecipe(Window window, RecipeVc &, int) { SumUpShown(window); }

// ---- deliveries -------------------------------------------------------------------------------------------------------

void ShipmentFieldStored(Window, const ShipVc &shipment, FieldRef field, bool changed) {
  if (!changed || field != &ShipVc::Row::Qty) return;
  if (const ShipVc::Row &row = RowsOf(shipment)[field.row]; row.Qty > row.ToShipQty)
    ShowLangMessage(msg::QuantityAboveOrder);
}

// ---- stock issues, stock movements and productions --------------------------------------------------------------------

// Beeps if the user types an unknown item. If he has only emptied the name of the item (Spec), the name is filled in
// again.
template <class T> void ItemStored(Window window, const T &document, FieldRef field, bool changed) {
  if (field != &T::Row::ItemCode) return;
  const auto &row = RowsOf(document)[field.row];
  if (row.ItemCode.empty() || !(changed || row.Spec.empty())) return;
  const auto item = Find<ItemVc>(row.ItemCode);
  if (!item) return desktop->machine.beep();
  if (!changed) SetCell(window, field.row, &T::Row::Spec, item->Name.view());
}

void ProductionFieldStored(Window window, const ProdVc &production, FieldRef field, bool changed) {
  ItemStored(window, production, field, changed);
  if (!changed || field != &ProdVc::Recipe) return;
  LoadRecipeRows(Shown<ProdVc>(window)) ? InvalidateWindowRecord(window) : desktop->machine.beep();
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
      WindowRulesFor<RecipeVc>{.windowClass = RecipeClass, .rowsChanged = SumUpRecipe},
      WindowRulesFor<ShipVc>{.windowClass = ShipmentClass, .fieldStored = ShipmentFieldStored},
      WindowRulesFor<StockOutVc>{.windowClass = StockIssueClass, .fieldStored = ItemStored},
      WindowRulesFor<StockMovVc>{.windowClass = StockMoveClass, .fieldStored = ItemStored},
      WindowRulesFor<ProdVc>{.windowClass = ProductionClass, .fieldStored = ProductionFieldStored},
      WindowRulesFor<RcVc>{.windowClass = JobReceiptPriceClass,
                           .beforeDefaultAction = StartPriceUpdate,
                           .afterOpen = ProposePriceUpdate},
  };
  return rules;
}
