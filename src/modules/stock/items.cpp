// Rules for items, item groups and locations.
#include "blocks/StockBlock.h"
#include "core/needs.h"
#include "database/records/imports.h"
#include "ledger/books/posting.h"
#include "ledger/records/deleting.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/notinvoiced.h"
#include "ledger/stock/goods.h"
#include "ledger/stock/standardcost.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "registers/ContractVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemStatVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemVc.h"
#include "registers/LocationVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjTransVc.h"
#include "registers/RecipeVc.h"
#include "registers/SerialStatusVc.h"
#include "texts/NeededRecords.h"
#include "values/ItemKind.h"
#include "values/PostedCost.h"
#include "values/SerialMode.h"

#include <algorithm>
#include <optional>

namespace {

void BeginItem(ItemVc &item) {
  BlankAmounts(item);
  if (!IsSmallEdition()) item.ItemType = ItemKind::stocked;
}

// If goods receipts debit the value of goods to the stock account, sales have to credit it again. So a new item group
// then begins with the cost mode stockValue, with which sales are posted in this way.
void BeginGroup(ItemGroupVc &group) {
  if (IsPosted(SourceType::goodsReceipt, Today())) group.CostMode = PostedCost::stockValue;
}

bool IsComponent(const ItemVc &item) {
  const auto isUsed = [&](const RecipeVc::Row &row) { return row.ItemCode == item.Code && !row.UseQty.isZero(); };
  for (auto &recipe : Walk<RecipeVc>())
    if (std::ranges::any_of(recipe.rows(), isUsed)) return true;
  return false;
}

// ---- what cannot be changed while goods are in stock ----------------------------------------------------------------

bool HasNumbers(const ItemVc &item) {
  return item.ItemType == ItemKind::stocked && item.SerialMode != SerialMode::none;
}

// Whether goods without a serial number are in stock. If the item now required serial numbers, these goods could not be
// sold or issued any more.
bool HasGoodsWithoutNumber(const ItemVc &item) {
  for (auto &status : Walk<ItemStatusVc>(item.Code)) {
    m4val numbered;
    for (auto &unit : Walk<SerialStatusVc>(item.Code))
      if (unit->SerialLocation == status->Location) numbered += unit->SerialQty;
    if (!status->InStock.isZero() && !(status->InStock - numbered).isZero()) return true;
  }
  return false;
}

struct ItemFault {
  int message;
  std::int16_t ItemVc::*field;
};
std::optional<ItemFault> FaultOfGoods(const ItemVc &item, const ItemVc &stored) {
  if (stored.ItemType == ItemKind::stocked && item.ItemType != stored.ItemType)
    for (auto &status : Walk<ItemStatusVc>(item.Code))
      if (!status->InStock.isZero()) return ItemFault{texts::NeededRecords::GoodsOfThisType, &ItemVc::ItemType};
  if (HasNumbers(item) && !HasNumbers(stored) && HasGoodsWithoutNumber(item))
    return ItemFault{texts::NeededRecords::GoodsWithoutNumber, &ItemVc::SerialMode};
  return {};
}

bool MayImportItem(const ItemVc &item) {
  const auto stored = restoringBackup ? Record<ItemVc>() : Find<ItemVc>(item.Code);
  const auto fault = stored ? FaultOfGoods(item, *stored) : std::nullopt;
  if (fault) TellAtImportEnd(fault->message, item.Code);
  return !fault;
}

int ValidateItem(ItemVc &item, const ItemVc *stored, Occasion) {
  if (item.Code.empty()) return SetFieldError(msg::EnterItem, &ItemVc::Code);
  if (const auto fault = stored ? FaultOfGoods(item, *stored) : std::nullopt)
    return SetFieldError(fault->message, fault->field, item.Code);
  // A component of a recipe must not be made of components itself (recipes.cpp).
  const bool isMadeNow = item.ItemType == ItemKind::madeOfComponents && stored && stored->ItemType != item.ItemType;
  return isMadeNow && IsComponent(item) ? SetFieldError(msg::ItemTypeNotAllowed, &ItemVc::ItemType) : 0;
}

// ---- deleting items and locations -----------------------------------------------------------------------------------

// Whether goods are in stock, ordered, or on a delivery that is not approved yet.
bool HasGoods(const ItemStatusVc &status) {
  return !(status.InStock.isZero() && status.Reserved.isZero() && status.OnPurchase.isZero() &&
           status.InShipments.isZero());
}

// An item on an open order may not be deleted, as the order could not be delivered any more.
bool IsOnOpenOrder(const ItemVc &item) {
  for (auto &order : Walk(OrderVc::By::OSFlag, 1))
    if (Names<&OrderVc::Row::ArtCode>(*order, item.Code)) return true;
  return false;
}

// Whether a contract or work on a project still has to be invoiced with this item. Without the item, the invoice could
// not be approved.
bool IsToBeInvoiced(const ItemVc &item) {
  for (auto &contract : Walk<ContractVc>())
    if (contract->Active && (contract->FrItem == item.Code || Names<&ContractVc::Row::ArtCode>(*contract, item.Code)))
      return true;
  for (auto &work : Walk<ProjTransVc>())
    if (work->ArtCode == item.Code && IsWaitingForInvoice(*work)) return true;
  return false;
}

// An item with goods in stock may not be deleted: the stock list would lose their value, but the ledger would not.
bool MayDeleteItem(const ItemVc &item, bool show) {
  if (!MayDeleteUnless(Exists<ItemStatVc>(item.Code), show, msg::ItemHasStatistics)) return false;
  for (auto &status : Walk<ItemStatusVc>(item.Code))
    if (HasGoods(*status)) return MayDeleteUnless(true, show, texts::NeededRecords::GoodsLeft);
  if (!MayDeleteUnless(IsOnOpenOrder(item), show, texts::NeededRecords::GoodsLeft)) return false;
  // A component of a recipe may not be deleted: the item made of it would cost less, and its sale would take too little
  // out of the stock.
  return MayDeleteUnless(IsComponent(item) || IsToBeInvoiced(item), show);
}
bool MayDeleteLocation(const LocationVc &location, bool show) {
  for (auto &status : Walk<ItemStatusVc>())
    if (status->Location == location.Code && HasGoods(*status))
      return MayDeleteUnless(true, show, texts::NeededRecords::GoodsLeft);
  return MayDeleteUnless(Settings<StockBlock>().Location == location.Code, show);
}

// Stores an ItemStatusVc record without quantities, so that stock lists also show items that have never been in stock.
void GiveEmptyStock(ItemVc &item, Recid) {
  if (!IsKeptInStock(item.Code) || Exists<ItemStatusVc>(item.Code, item.Location)) return;
  Record<ItemStatusVc> status;
  status->ItemCode = item.Code;
  status->Location = item.Location;
  StoreRecord(status);
}

void NotePriceChange(ItemVc &item, const ItemVc &stored, Recid = NoRecord) {
  if (item.Price != stored.Price || item.CostPrice != stored.CostPrice) item.PriceDate = Today();
  FollowCostPrice(item, stored.CostPrice, Today());
}

void FollowImported(ItemVc &item) {
  const auto stored = restoringBackup ? Record<ItemVc>() : Find<ItemVc>(item.Code);
  if (!stored) return;
  if (item.PriceDate.empty()) item.PriceDate = stored->PriceDate;
  NotePriceChange(item, *stored);
}

bool HasItemKey(const ItemVc &item, std::string_view key) { return !item.Closed || !key.starts_with("Act"); }

} // namespace

std::span<const RegisterRules> ItemRules() {
  static const RegisterRules rules[] = {
      Rules<ItemVc>{
          .validate = ValidateItem,
          .afterInsert = GiveEmptyStock,
          .beforeUpdate = NotePriceChange,
          .mayDelete = MayDeleteItem,
          .defaults = BeginItem,
          .typedFields = {&ItemVc::Code},
          .mayImport = MayImportItem,
          .prepareImport = FollowImported,
          .afterImport = GiveEmptyStock,
          .hasKey = HasItemKey,
      },
      Rules<ItemGroupVc>{.defaults = BeginGroup, .typedFields = {&ItemGroupVc::Code}},
      Rules<LocationVc>{.mayDelete = MayDeleteLocation},
  };
  return rules;
}
