// Items.
#include "core/needs.h"
#include "ledger/records/deleting.h"
#include "ledger/records/newrecords.h"
#include "ledger/stock/goods.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "registers/ItemStatVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemVc.h"
#include "values/ItemKind.h"

namespace {

void BeginItem(ItemVc &item) {
  BlankAmounts(item);
  if (!IsSmallEdition()) item.ItemType = ItemKind::stocked;
}

int ValidateItemCode(ItemVc &item, const ItemVc *, Occasion) {
  return item.Code.empty() ? SetFieldError(msg::EnterItem, &ItemVc::Code) : 0;
}

bool MayDeleteItem(const ItemVc &item, bool show) {
  return MayDeleteUnless(Exists<ItemStatVc>(item.Code), show, msg::ItemHasStatistics);
}

// Stock lists show all goods, also before anything has moved.
void GiveEmptyStock(ItemVc &item, Recid) {
  if (!IsKeptInStock(item.Code) || Exists<ItemStatusVc>(item.Code, item.Location)) return;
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
          .validate = ValidateItemCode,
          .afterInsert = GiveEmptyStock,
          .beforeUpdate = NotePriceChange,
          .mayDelete = MayDeleteItem,
          .defaults = BeginItem,
          .hasKey = HasItemKey,
      },
  };
  return rules;
}
