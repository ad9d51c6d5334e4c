// Items at suppliers: what a supplier calls an item and asks for it.
#include "classes/purchase.h"
#include "core/date.h"
#include "ledger/money/amounts.h"
#include "messages/Stock.h"
#include "modules/purchase/door.h"
#include "modules/purchase/purchaseorders.h"
#include "windows/records/fields.h"

namespace {

int ValidateItemSupplier(ItemSupplierVc &source, const ItemSupplierVc *, Occasion) {
  if (source.OrdThreshold <= source.MinOrdQty) return 0;
  return SetFieldError(msg::ThresholdAboveMinimumOrder, &ItemSupplierVc::OrdThreshold);
}

void UpdateFromItems(RcVc &spec) {
  const bool descriptions = spec.Opt1, prices = spec.Opt2;
  for (auto &source : Walk<ItemSupplierVc>().within(SplitRange(spec.SelText1)).breakable()) {
    const auto item = Find<ItemVc>(source->ItemCode);
    if (!item) continue;
    const ItemSupplierVc before = *source;
    if (descriptions) source->Description = Str<40>(item->Name);
    if (prices) source->PurchPrice = PriceFromCost(item->CostPrice, *item, *source);
    if (source->Description != before.Description || source->PurchPrice != before.PurchPrice) StoreRecord(source);
  }
}

// The price that is proposed follows from what the item costs, and from the currency of whoever sells it. One that was typed
// stays.
void FieldStored(Window window, ItemSupplierVc &source, FieldRef field, bool changed) {
  const auto item = Find<ItemVc>(source.ItemCode);
  if (!changed || !item || (field != &ItemSupplierVc::ItemCode && field != &ItemSupplierVc::VECode)) return;
  const m4val atHome = PriceFromCost(item->CostPrice, *item, UnitsInPack(*item, source));
  const bool isProposed = source.PurchPrice == PriceInCurrency(atHome, GetExchangeRate(source.CurncyCode, Today()));
  if (field == &ItemSupplierVc::ItemCode || isProposed)
    SetField(window, &ItemSupplierVc::PurchPrice, PriceFromCost(item->CostPrice, *item, source));
}

} // namespace

std::span<const WindowRules> ItemSupplierWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ItemSupplierVc>{.windowClass = ItemSupplierClass, .fieldStored = FieldStored}};
  return rules;
}

std::span<const RegisterRules> ItemSupplierRules() {
  static const RegisterRules rules[] = {Rules<ItemSupplierVc>{.validate = ValidateItemSupplier}};
  return rules;
}

std::span<const Run> ItemSupplierMaintenances() {
  static const Run runs[] = {{24, UpdateFromItems}};
  return runs;
}
