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

// Calls `take` for all sales documents whose goods are still to leave the stock: open orders, and drafts of deliveries
// and stock issues.
void ForWaitingSales(const auto &take) {
  std::set<std::int32_t> delivered;
  for (auto &order : Walk(OrderVc::By::OSFlag, open)) take(*order);
  for (auto &shipment : Walk(ShipVc::By::OKFlag, draft)) {
    take(*shipment);
    delivered.insert(shipment->OrderNr);
  }
  // A closed order is included if one of its deliveries is still a draft: these goods have not left the stock yet.
  for (const std::int32_t number : delivered)
    if (const auto order = Find<OrderVc>(number); order && !order->OpenFlag) take(*order);
  for (auto &issue : Walk(StockOutVc::By::OKFlag, draft)) take(*issue);
}

// ---- recipes --------------------------------------------------------------------------------------------------------

// True while a recipe is being saved whose components have changed. The old components were subtracted from the
// reserved quantities, and the new ones are added after the recipe is saved.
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

// An item has 10 units in stock. A goods receipt has brought in 8 of them, so its opening quantity should be 2. But it
// was just set to 10: subtracts the 8.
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
    // The whole stock becomes opening quantity, as if no document had brought it in.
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

// Called when the stock settings were stored. If the company has another main location now, calculates anew how much of
// each item is reserved and still to come.
void CountWaitingAnew(const StockBlock &) {
  if (!std::exchange(isMoving, false)) return;
  // Sets the reserved and expected quantities of all items to 0, and then adds up all orders and drafts again.
  for (auto &status : Walk<ItemStatusVc>()) ForgetWhatWaits(*status), StoreRecord(status);
  QuantityChanges changes;
  const auto post = [&](auto documents) {
    for (auto &document : documents) changes.postGoods(*document);
  };
  // Includes closed orders, as they can still change the reserved quantity: an order for 10 units of which 12 were
  // delivered counts as -2.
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
