// Items at suppliers: what a supplier calls an item and asks for it.
#include "core/date.h"
#include "ledger/money/amounts.h"
#include "messages/Stock.h"
#include "modules/purchase/door.h"
#include "modules/purchase/purchaseorders.h"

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

void TakeNames(ItemSupplierVc &source, const Record<ItemVc> &item, FieldRef field) {
  if (field == &ItemSupplierVc::ItemCode && item) source.Description = item->Name.view();
  if (field != &ItemSupplierVc::VECode) return;
  const auto supplier = Find<SupplierVc>(source.VECode);
  if (!supplier) return;
  source.VEName = supplier->Name;
  source.CurncyCode = supplier->CurncyCode;
}

// The price that is proposed follows from what the item costs, and from the currency of whoever sells it. One that was typed
// stays.
void Typed(ItemSupplierVc &source, const ItemSupplierVc &before, FieldRef field) {
  const auto item = Find<ItemVc>(source.ItemCode);
  TakeNames(source, item, field);
  if (!item) return;
  if (field == &ItemSupplierVc::ItemCode || source.PurchPrice == PriceFromCost(item->CostPrice, *item, before))
    source.PurchPrice = PriceFromCost(item->CostPrice, *item, source);
}

} // namespace

std::span<const RegisterRules> ItemSupplierRules() {
  static const RegisterRules rules[] = {
      Rules<ItemSupplierVc>{
          .validate = ValidateItemSupplier,
          .typed = Typed,
          .typedFields = {&ItemSupplierVc::ItemCode, &ItemSupplierVc::VECode},
      },
  };
  return rules;
}

std::span<const Run> ItemSupplierMaintenances() {
  static const Run runs[] = {{24, UpdateFromItems}};
  return runs;
}
