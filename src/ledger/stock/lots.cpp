#include "ledger/stock/lots.h"

#include "blocks/CostAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/stock/goods.h"
#include "registers/FifoVc.h"

#include <algorithm>
#include <ranges>

namespace {

StockLot LotOf(const GoodsInVc &receipt, const GoodsInVc::Row &row) {
  return {GoodsInVc::number, receipt.SerNr,      receipt.TransDate, row.Qty,
          row.UnitCost,      receipt.CurncyCode, receipt.ExchRate};
}

// A production with a negative quantity undoes an earlier one: its components return to the stock at the cost at which
// they left.
StockLot LotOf(const ProdVc &production, const ProdVc::Row &row) {
  const bool isPart = production.ProdQty < 0 && row.MakeQty.isZero() && !row.UnitCost.isBlank();
  const m4val quantity = isPart ? -row.UseQty : row.MakeQty;
  return {ProdVc::number, production.SerNr, production.TransDate, quantity * production.ProdQty, row.UnitCost};
}

// Without a new cost (NewCost), the goods keep the cost that they had at their old location.
StockLot LotOf(const StockMovVc &movement, const StockMovVc::Row &row) {
  StockLot lot{StockMovVc::number, movement.SerNr, movement.TransDate, row.Qty, row.OldCost};
  if (row.NewCost.isZero()) return lot;
  lot.unitCost = M4ValDiv100(row.NewCost * RateOr100(movement.ExchRate));
  lot.currency = movement.CurncyCode;
  lot.rate = movement.ExchRate;
  return lot;
}

// Each row with the item is a lot; the last row is the newest. A row with a quantity below 0 removes goods that came in
// earlier, such as goods that are returned to their supplier.
template <class T> void AddRows(std::vector<StockLot> &lots, const FifoVc &entry) {
  const auto document = Find<T>(entry.SourceNr);
  for (const auto &row : document.rows() | std::views::reverse)
    if (row.ItemCode == entry.ItemCode)
      if (const StockLot lot = LotOf(*document, row); !lot.quantity.isZero()) lots.push_back(lot);
}

void AddEntry(std::vector<StockLot> &lots, const FifoVc &entry, std::string_view location) {
  if (!location.empty() && StockLocation(entry.Location) != location) return;
  switch (entry.SourceReg) {
  case GoodsInVc::number: return AddRows<GoodsInVc>(lots, entry);
  case ProdVc::number: return AddRows<ProdVc>(lots, entry);
  case StockMovVc::number:
    if (!location.empty()) AddRows<StockMovVc>(lots, entry);
  }
}

// Calls `visit` for each day, the last day first, with the lots of that day. Lots with a quantity below 0 are included.
void ForEachDay(std::string_view code, std::string_view location, const tLongDate &last,
                const std::function<bool(const std::vector<StockLot> &rows)> &visit, std::int32_t withoutReceipt) {
  const Str<20> item = code;
  Record<FifoVc> entry(FifoVc{.ItemCode = item, .TransDate = last, .InFlag = 1});
  Found place;
  FindRecordBackByKey(FifoVc::number, FifoVc::By::FIFO.name, entry.buffer(), last.empty() ? 2 : 3, false, &place);
  const auto isThere = [&](bool found) { return found && entry->ItemCode == item && entry->InFlag; };
  for (bool goesOn = isThere(place.id != NoRecord); goesOn;) {
    const tLongDate day = entry->TransDate;
    std::vector<StockLot> rows;
    do {
      const bool isLeftOut = entry->SourceReg == GoodsInVc::number && entry->SourceNr == withoutReceipt;
      if (!isLeftOut) AddEntry(rows, *entry, location);
      goesOn = isThere(ReadNthRecordByKey(FifoVc::number, FifoVc::By::FIFO.name, --place.position, entry.buffer()));
    } while (goesOn && entry->TransDate == day);
    if (!visit(rows)) return;
  }
}

// Takes the quantity first from lots that have this unit cost, in the order of the spans in `atThatCost`. Takes the
// rest from `lots`, at any cost.
std::vector<StockLot> Take(const m4val &quantity, const m4val &unitCost,
                           std::initializer_list<std::span<StockLot>> atThatCost, std::span<StockLot> lots) {
  std::vector<StockLot> taken;
  m4val left = quantity;
  const auto takeFrom = [&](std::span<StockLot> some, bool atAnyCost) {
    for (StockLot &lot : some) {
      const m4val part = std::min(left, lot.quantity);
      const bool isMeant = lot.unitCost == unitCost && lot.source;
      if (part <= 0 || !(atAnyCost || isMeant)) continue;
      lot.quantity -= part;
      left -= part;
      const auto isSame = [&](const StockLot &other) {
        return other.unitCost == lot.unitCost && !other.source == !lot.source;
      };
      auto same = std::ranges::find_if(taken, isSame);
      if (same == taken.end())
        same = taken.insert(same, {.source = lot.source, .quantity = 0, .unitCost = lot.unitCost});
      same->quantity += part;
    }
  };
  for (const std::span<StockLot> some : atThatCost) takeFrom(some, false);
  takeFrom(lots, true);
  return taken;
}

} // namespace

// Passes the lots to `visit`, the newest first, without the goods that were returned to suppliers.
void ForEachLot(std::string_view item, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &lot)> &visit, std::int32_t withoutReceipt) {
  const auto takesBack = [](const StockLot &row) { return row.quantity < 0; };
  std::vector<StockLot> rest;
  const auto visitDay = [&](const std::vector<StockLot> &rows) {
    if (rest.empty() && std::ranges::none_of(rows, takesBack)) return std::ranges::all_of(rows, visit);
    // Only collects the lots: returned goods have to be subtracted from them before `visit` is called.
    rest.insert(rest.end(), rows.begin(), rows.end());
    return true;
  };
  ForEachDay(item, location, day, visitDay, withoutReceipt);
  // Subtracts goods that were returned to suppliers, the oldest return first.
  for (std::size_t row = rest.size(); row-- > 0;) {
    if (!takesBack(rest[row])) continue;
    // Subtracts the goods that went back to the supplier from the lots in which they had come.
    const auto back = rest.begin() + row, newestOfDay = std::ranges::find(rest, back->date, &StockLot::date);
    // The lots from `later` to `back` came in after the goods went back to the supplier. So the `earlier` ones are
    // tried before them.
    const auto later = std::ranges::find(newestOfDay, back, back->source, &StockLot::source);
    const std::span<StockLot> earlier(back + 1, rest.end());
    Take(-back->quantity, back->unitCost, {{newestOfDay, later}, earlier, {later, back}}, earlier);
  }
  for (const StockLot &lot : rest)
    if (lot.quantity > 0 && !visit(lot)) return;
}

std::vector<StockLot> TakeBack(std::span<StockLot> lots, const m4val &quantity, const m4val &unitCost) {
  return Take(quantity, unitCost, {lots}, lots);
}

bool CostsPerLocation() { return Settings<CostAccBlock>().CostPerLocation; }
