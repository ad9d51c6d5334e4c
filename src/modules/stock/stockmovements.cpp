/*
 * Values goods that move between locations, checks the movement and builds its ledger transaction.
 * OldCost is the unit cost where the goods leave; NewCost follows from it, the surcharge and the
 * exchange rate, unless the user has typed it. HasWorkedOutCost() tells these two cases apart, so
 * that a new rate, item or quantity does not overwrite a typed cost. On approval the rate comes
 * first, then the checks, then SettleCosts(), and last PostingOf(), which reads the settled costs.
 * PostApproved() stores the prepared result.
 */
#include "modules/stock/stockmovements.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/books/objects.h"
#include "ledger/money/assumedrates.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/stock/lots.h"
#include "ledger/stock/standardcost.h"
#include "ledger/stock/stockaccounts.h"
#include "ledger/stock/stockcost.h"
#include "ledger/typing/follow.h"
#include "messages/Common.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "modules/stock/goodscheck.h"
#include "registers/LocationVc.h"
#include "values/ItemKind.h"

namespace {

using Row = StockMovVc::Row;

void CopyStockMovement(StockMovVc &movement) {
  movement.RegDate = Today();
  CopyUnapproved(movement);
}

void BeginStockMovement(StockMovVc &movement) {
  BlankAmounts(movement);
  movement.TransDate = Today();
  CopyStockMovement(movement);
}

// ---- costs ----------------------------------------------------------------------------------------------------------

void WorkOutCosts(StockMovVc &movement) {
  // One IssueCosts serves all rows, in their order, because the goods that a row takes affect the
  // cost of later rows with the same item. TakeCosts() gets here through StockMovementWorks().
  IssueCosts costs;
  for (Row &row : RowsOf(movement)) {
    row.OldCost = costs.unitCost(row.ItemCode, movement.FrLocation, row.Qty);
    row.NewCost = NewCostOf(movement, row);
  }
}

// ---- what follows from its fields -----------------------------------------------------------------------------------

void TakeRate(StockMovVc &movement) { movement.ExchRate = GetExchangeRate(movement.CurncyCode, movement.TransDate); }

// Called after a change of the currency, the date or the exchange rate. A NewCost that the user has typed stays.
void HeaderTyped(StockMovVc &movement, const StockMovVc &before, FieldRef field) {
  if (!HasAgreedRate(movement, before, *field.opened)) TakeRate(movement);
  // The test uses `before`, since NewCost was made with the old rate. Take an OldCost of 10
  // without surcharge, and a rate that goes from 100 to 200: NewCost is 10, but would now be 5.
  // Compared with the new rate, the 10 would look typed and would stay.
  for (Row &row : RowsOf(movement))
    if (HasWorkedOutCost(before, row)) row.NewCost = NewCostOf(movement, row);
}

// Sets the costs of a row. Rows above it with the same item take the oldest goods first, so its cost depends on them.
void TakeCosts(const StockMovVc &movement, Row &row) {
  if (row.Qty.isBlank()) return;
  // Keeps a typed NewCost, because the whole row is replaced below. Blank means that there is none
  // to keep; a cost of 0 does not count as typed.
  const m4val typedCost = row.NewCost.isZero() || HasWorkedOutCost(movement, row) ? m4val::blank() : row.NewCost;
  // A temporary movement with only what the calculation needs: the location, the rate, and the
  // rows of this item down to this one.
  Record<StockMovVc> ofItem;
  ofItem->FrLocation = movement.FrLocation;
  ofItem->ExchRate = movement.ExchRate;
  for (const Row &other : RowsOf(movement)) {
    if (other.ItemCode == row.ItemCode) AddRow(*ofItem, other);
    // Compares addresses, so `row` must be one of the movement's own rows and not a copy. Rows
    // below it do not affect its cost.
    if (&other == &row) break;
  }
  WorkOutRecord(CreateFrom::stockMovementCosts, ofItem.buffer());
  // The loop stopped at this row, so the last row of the temporary movement is the same row with
  // its costs.
  if (!ofItem.rows().empty()) row = ofItem.rows().back();
  if (!typedCost.isBlank()) row.NewCost = typedCost;
}

void CellTyped(const StockMovVc &movement, Row &row, FieldRef cell) {
  const auto item = Find<ItemVc>(row.ItemCode);
  if (cell == &Row::ItemCode) row.Spec = item->Name;
  if ((cell == &Row::ItemCode || cell == &Row::Qty) && item) TakeCosts(movement, row);
  // A typed OldCost or surcharge always gives a new NewCost, even if the user had typed one
  // before.
  if (cell == &Row::OldCost || cell == &Row::AddOn) row.NewCost = NewCostOf(movement, row);
  if (cell == &Row::NewCost) row.AddOn.clear();
}

void MovementTyped(StockMovVc &movement, const StockMovVc &before, FieldRef field) {
  field.isCell() ? CellTyped(movement, RowsOf(movement)[field.row], field) : HeaderTyped(movement, before, field);
}

// ---- approving ------------------------------------------------------------------------------------------------------

// Fills in OldCost: the unit cost of the goods before they are moved. If each location has its own costs, an OldCost
// that was filled in earlier is replaced when the goods leave: other goods may be in the location now.
void SettleCosts(StockMovVc &movement, bool isLeavingNow) {
  IssueCosts costs;
  for (Row &row : RowsOf(movement)) {
    // Called for every row, also for those that keep their OldCost, so that the goods they take
    // are counted for the rows after them.
    const m4val cost = costs.unitCost(row.ItemCode, movement.FrLocation, row.Qty);
    const bool mayBeOutdated = isLeavingNow && CostsPerLocation();
    if (cost.isBlank() || !(row.OldCost.isZero() || mayBeOutdated)) continue;
    // Must be asked before OldCost changes: the test works NewCost out from OldCost, and with the
    // new one a worked-out cost would look typed.
    const bool follows = HasWorkedOutCost(movement, row);
    row.OldCost = cost;
    if (follows) row.NewCost = NewCostOf(movement, row);
  }
}

void CompleteImported(StockMovVc &movement) {
  if (!movement.OKFlag) return;
  // The rate must be there before the costs are settled, because NewCostOf() divides by it.
  // Imported drafts are left as they are.
  CompleteRate(movement, TakeRate);
  SettleCosts(movement, false);
}

// ---- the check ------------------------------------------------------------------------------------------------------

int CheckLocations(const StockMovVc &movement) {
  for (const auto location : {&StockMovVc::FrLocation, &StockMovVc::ToLocation})
    if (!Exists<LocationVc>(movement.*location)) return SetFieldError(msg::UnknownCode, location, movement.*location);
  return 0;
}

// Each row needs an existing item that is not made of components. A quantity of 0 passes, one
// below 0 does not.
int CheckRows(const StockMovVc &movement) {
  const auto rows = RowsOf(movement);
  for (int place = 0; place < std::ssize(rows); place++) {
    const auto item = Find<ItemVc>(rows[place].ItemCode);
    if (!item) return SetCellError<StockMovVc>(msg::ItemMissing, place, &Row::ItemCode);
    if (item->ItemType == ItemKind::madeOfComponents)
      return SetCellError<StockMovVc>(msg::ItemTypeNotAllowed, place, &Row::ItemCode);
    if (rows[place].Qty < 0) return SetCellError<StockMovVc>(msg::QuantityNegative, place, &Row::Qty);
  }
  return 0;
}

int CheckGoods(const StockMovVc &movement) {
  auto leaving = MovesOf(movement);
  // Only the goods that leave, with a quantity below 0, are checked. Those that arrive need not be
  // in stock at the new location.
  std::erase_if(leaving, [](const GoodsMove &move) { return move.quantity >= 0; });
  if (const int error = movement.OKFlag ? CheckStock<StockMovVc>(leaving, &Row::Qty) : 0) return error;
  return CheckSerialNumbers<StockMovVc>(leaving);
}

// A movement that is already stored as approved is accepted at once, so that its costs and its
// posting stay as they are.
int ValidateStockMovement(StockMovVc &movement, const StockMovVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (occasion == Occasion::store) CompleteRate(movement, TakeRate);
  if (const int error = CheckNumberAndDate(movement, stored)) return error;
  if (occasion == Occasion::store)
    for (const auto check : {CheckLocations, CheckRows, CheckGoods})
      if (const int error = check(movement)) return error;
  if (!movement.OKFlag) return 0;
  // Only storing counts as the moment when the goods leave, and only then may an OldCost that is
  // already filled in be replaced.
  SettleCosts(movement, occasion == Occasion::store);
  return PreparePosting<StockMovVc>(PostingOf(movement));
}

// Only stores the ledger transaction. The goods are moved by ledger/stock/quantityrules.cpp.
void PostApproved(StockMovVc &movement) { StorePreparedPosting(SourceType::stockMovement, movement.SerNr); }

} // namespace

// An unknown OldCost gives a blank result, not 0. An OldCost of 10 with a surcharge of 2 at a rate
// of 200 gives 12 * 100 / 200 = 6.
m4val NewCostOf(const StockMovVc &movement, const Row &row) {
  if (row.OldCost.isBlank()) return m4val::blank();
  return M4ValTimes100(row.OldCost + EvalPercentText(row.OldCost, row.AddOn)) / RateOr100(movement.ExchRate);
}

// Whether NewCost was worked out from OldCost and the surcharge AddOn, and not typed by the user. Typing NewCost
// clears AddOn.
bool HasWorkedOutCost(const StockMovVc &movement, const Row &row) {
  // A blank NewCost with a surcharge counts as worked out, so it is filled in as soon as OldCost
  // is known.
  if (row.NewCost.isBlank()) return !row.AddOn.empty();
  // Imported costs are rounded, so small differences are ignored.
  return !row.NewCost.isZero() && M4ValAbs(row.NewCost - NewCostOf(movement, row)) < m4val("0.0001");
}

Posting PostingOf(const StockMovVc &movement) {
  const bool keepsValue = CountsAtCostPrice();
  Posting posting(SourceType::stockMovement, movement.SerNr, movement.TransDate,
                  TextWithRate(movement.Comment, movement.CurncyCode, movement.ExchRate));
  for (const Row &row : RowsOf(movement)) {
    const ObjectList objects = ObjectsOnStock(row.ItemCode);
    const m4val leaving = M4ValRound(row.Qty * row.OldCost, 2);
    // Without a NewCost, or if stock counts at cost price, the goods arrive with the value they
    // left with. Otherwise NewCost is converted back from the movement's currency.
    const m4val arriving = row.NewCost.isZero() || keepsValue
                               ? leaving
                               : MultiplyByRate(row.Qty * row.NewCost, RateOr100(movement.ExchRate));
    posting.credit(StockAccountOf(row.ItemCode, movement.FrLocation), leaving, {.objects = objects, .ownRow = true});
    posting.debit(StockAccountOf(row.ItemCode, movement.ToLocation), arriving, {.objects = objects, .ownRow = true});
  }
  // Takes the difference between the two sides. If 2 units leave at 10 and arrive at 12 with a
  // rate of 100, 20 is credited, 24 is debited and 4 is left for this account.
  posting.balanceOn(Settings<SalesAccBlock>().StockDiffAcc, {.about = ObjectsOfGoods(movement)});
  return posting;
}

// Each cell in typedFields needs its case in CellTyped(). The fields outside the rows all go to
// HeaderTyped(), which may look up the rate again.
std::span<const RegisterRules> StockMovementRules() {
  static const RegisterRules rules[] = {
      Rules<StockMovVc>{
          .validate = ValidateStockMovement,
          .beforeInsert = PostApproved,
          .approvals = {{&StockMovVc::OKFlag}},
          .beforeUpdate = [](StockMovVc &movement, const StockMovVc &, Recid) { PostApproved(movement); },
          .mayDelete = MayDeleteUnapproved<StockMovVc, msg::ApprovedOrOfOrder>,
          .defaults = BeginStockMovement,
          .resetDuplicate = CopyStockMovement,
          .typed = MovementTyped,
          .typedFields = {&StockMovVc::TransDate, &StockMovVc::CurncyCode, &StockMovVc::ExchRate, &Row::ItemCode,
                          &Row::Qty, &Row::OldCost, &Row::AddOn, &Row::NewCost},
          .completeImport = CompleteImported,
      },
  };
  return rules;
}

std::span<const RecordWork> StockMovementWorks() {
  static const RecordWork works[] = {{CreateFrom::stockMovementCosts, WorkOutCosts}};
  return works;
}
