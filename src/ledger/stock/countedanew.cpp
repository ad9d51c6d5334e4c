// Open orders and drafts change the stock figures of items: how much is reserved, expected or on drafts of deliveries.
// These figures are calculated anew when something changes on which they depend:
//
// - the recipe of a kit (an item that is made of components when it is sold), which gives its components
// - the type of an item, which decides whether it is kept in stock
// - the main location, at which all documents without a location are
//
// Otherwise, closing an order would subtract other quantities than it had added.
#include "blocks/StockBlock.h"
#include "ledger/door.h"
#include "ledger/records/deleting.h"
#include "ledger/stock/quantities.h"
#include "registers/FifoVc.h"
#include "registers/RecipeVc.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

constexpr std::int16_t open = 1, draft = 0;

// All sales documents that still wait to take goods from the stock: open orders, and drafts of deliveries and stock
// issues. A closed order is included if one of these drafts delivers the rest of it.
void ForWaitingSales(const auto &take) {
  std::set<std::int32_t> delivered;
  for (auto &order : Walk(OrderVc::By::OSFlag, open)) take(*order);
  for (auto &shipment : Walk(ShipVc::By::OKFlag, draft)) {
    take(*shipment);
    delivered.insert(shipment->OrderNr);
  }
  for (const std::int32_t number : delivered)
    if (const auto order = Find<OrderVc>(number); order && !order->OpenFlag) take(*order);
  for (auto &issue : Walk(StockOutVc::By::OKFlag, draft)) take(*issue);
}

// ---- recipes --------------------------------------------------------------------------------------------------------

// True while a recipe is stored with other components: the old components were subtracted from the reserved quantities,
// and the new ones must be added afterwards.
bool isTakenBack = false;

void CountKits(const RecipeVc &recipe, bool back) {
  QuantityChanges changes;
  ForWaitingSales([&]<class T>(const T &document) {
    if (!Names<&T::Row::Recipe>(document, recipe.Code)) return;
    back ? changes.takeBackGoods(document) : changes.postGoods(document);
  });
  changes.store();
}

bool HasSameParts(const RecipeVc &a, const RecipeVc &b) {
  const auto parts = [](const RecipeVc &recipe) {
    std::map<std::string, m4val> parts;
    for (const RecipeVc::Row &row : RowsOf(recipe))
      if (row.UseQty > 0) parts[row.ItemCode.str()] += row.UseQty;
    return parts;
  };
  return parts(a) == parts(b);
}

void TakeKitsBack(RecipeVc &recipe) {
  isTakenBack = !HasSameParts(*Find<RecipeVc>(recipe.Code), recipe);
  if (isTakenBack) CountKits(recipe, true);
}
void CountKitsAnew(RecipeVc &recipe, Recid) {
  if (std::exchange(isTakenBack, false)) CountKits(recipe, false);
}

// ---- items ----------------------------------------------------------------------------------------------------------

void ForgetWhatWaits(ItemStatusVc &status) {
  status.Reserved = status.ReservedMarked = status.InShipments = status.OnPurchase = status.PurchMarked = 0;
}

template <class T> void LeaveOut(QuantityChanges &changes, std::int32_t number) {
  if (const auto document = Find<T>(number)) changes.leaveOut(*document);
}

// For an item that is kept in stock from now on. Its earlier documents have not changed its stock, but they would when
// a backup is restored: InStock is then calculated as FirstQty plus the goods of all documents. To make up for that,
// their goods are subtracted from FirstQty.
void LeaveOutEarlier(QuantityChanges &changes, const ItemVc &item) {
  std::set<std::pair<Register, std::int32_t>> documents;
  for (auto &entry : Walk<FifoVc>(item.Code)) documents.emplace(entry->SourceReg, entry->SourceNr);
  for (const auto &[of, number] : documents) switch (of) {
    case GoodsInVc::number: LeaveOut<GoodsInVc>(changes, number); break;
    case ShipVc::number: LeaveOut<ShipVc>(changes, number); break;
    case StockOutVc::number: LeaveOut<StockOutVc>(changes, number); break;
    case StockMovVc::number: LeaveOut<StockMovVc>(changes, number); break;
    case ProdVc::number: LeaveOut<ProdVc>(changes, number); break;
    case InvoiceVc::number: LeaveOut<InvoiceVc>(changes, number); break;
    }
}

void CountItemAnew(const ItemVc &item, const ItemVc &stored) {
  if (IsKeptInStock(item) == IsKeptInStock(stored)) return;
  for (auto &status : Walk<ItemStatusVc>(item.Code)) {
    ForgetWhatWaits(*status);
    // FirstQty is the part of the stock that does not come from documents. No document of this item was counted so far,
    // so FirstQty is the whole stock.
    status->FirstQty = status->InStock;
    StoreRecord(status);
  }
  if (!IsKeptInStock(item)) return;
  QuantityChanges changes(item.Code);
  const auto post = [&](const auto &document) { changes.postGoods(document); };
  ForWaitingSales(post);
  for (auto &order : Walk(POVc::By::OSFlag, open)) post(*order);
  for (auto &production : Walk(ProdVc::By::OKFlag, draft)) post(*production);
  LeaveOutEarlier(changes, item);
  changes.store();
}

void CountImportedItemAnew(ItemVc &item) {
  if (const auto stored = Find<ItemVc>(item.Code)) CountItemAnew(item, *stored);
}

// ---- the main location ----------------------------------------------------------------------------------------------

bool isMoving = false; // the settings are about to be stored with another main location

void NoteMove(const StockBlock &settings) { isMoving = settings.Location != Settings<StockBlock>().Location; }

// All documents are counted anew, not only those at the old main location: an older version of the program has left
// quantities at earlier main locations. Closed orders are counted, too: if more was delivered than ordered, they have a
// reserved quantity below 0.
void CountWaitingAnew(const StockBlock &) {
  if (!std::exchange(isMoving, false)) return;
  for (auto &status : Walk<ItemStatusVc>()) ForgetWhatWaits(*status), StoreRecord(status);
  QuantityChanges changes;
  const auto post = [&](auto documents) {
    for (auto &document : documents) changes.postGoods(*document);
  };
  post(Walk<OrderVc>()), post(Walk<POVc>());
  post(Walk(ShipVc::By::OKFlag, draft)), post(Walk(StockOutVc::By::OKFlag, draft)),
      post(Walk(ProdVc::By::OKFlag, draft));
  changes.store();
}

} // namespace

std::span<const RegisterRules> CountedAnewRules() {
  static const RegisterRules rules[] = {
      Rules<RecipeVc>{
          .beforeInsert = TakeKitsBack,
          .afterInsert = CountKitsAnew,
          .beforeUpdate = [](RecipeVc &recipe, const RecipeVc &, Recid) { TakeKitsBack(recipe); },
          .afterUpdate = [](RecipeVc &recipe, const RecipeVc &, Recid id) { CountKitsAnew(recipe, id); },
          .prepareImport = TakeKitsBack,
          .afterImport = CountKitsAnew,
      },
      Rules<ItemVc>{
          .beforeUpdate = [](ItemVc &item, const ItemVc &stored, Recid) { CountItemAnew(item, stored); },
          .prepareImport = CountImportedItemAnew,
      },
  };
  return rules;
}

std::span<const SettingsRules> CountedAnewSettings() {
  static const SettingsRules rules[] = {
      BlockRules<StockBlock>{.beforeStore = NoteMove, .stored = CountWaitingAnew},
  };
  return rules;
}
