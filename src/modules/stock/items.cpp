// Items.
#include "core/needs.h"
#include "ledger/newrecords.h"
#include "modules/stock/tables.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemVc.h"
#include "values/ItemKind.h"

namespace {

void BeginItem(ItemVc &item) {
  BlankAmounts(item);
  if (!IsSmallEdition()) item.ItemType = ItemKind::stocked;
}

// Stock lists show every item, also before anything has moved.
void GiveEmptyStock(ItemVc &item, Recid) {
  if (Exists<ItemStatusVc>(item.Code, item.Location)) return;
  Record<ItemStatusVc> status;
  status->ItemCode = item.Code;
  status->Location = item.Location;
  StoreRecord(status);
}

void NotePriceChange(ItemVc &item, const ItemVc &stored, Recid) {
  if (item.Price != stored.Price || item.CostPrice != stored.CostPrice) item.PriceDate = Today();
}

bool HasItemKey(const ItemVc &item, std::string_view key) { return !item.Closed || !key.starts_with("Act"); }

} // namespace

std::span<const RegisterRules> ItemRules() {
  static const RegisterRules rules[] = {
      Rules<ItemVc>{
          .afterInsert = GiveEmptyStock,
          .beforeUpdate = NotePriceChange,
          .defaults = BeginItem,
          .hasKey = HasItemKey,
      },
  };
  return rules;
}
