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

// One that is taken back gives its parts back, at what it took them for.
StockLot LotOf(const ProdVc &production, const ProdVc::Row &row) {
  const bool isPart = production.ProdQty < 0 && row.MakeQty.isZero() && !row.UnitCost.isBlank();
  const m4val quantity = isPart ? -row.UseQty : row.MakeQty;
  return {ProdVc::number, production.SerNr, production.TransDate, quantity * production.ProdQty, row.UnitCost};
}

// Without a new cost at its destination an item keeps that of its origin.
StockLot LotOf(const StockMovVc &movement, const StockMovVc::Row &row) {
  StockLot lot{StockMovVc::number, movement.SerNr, movement.TransDate, row.Qty, row.OldCost};
  if (row.NewCost.isZero()) return lot;
  lot.unitCost = M4ValDiv100(row.NewCost * RateOr100(movement.ExchRate));
  lot.currency = movement.CurncyCode;
  lot.rate = movement.ExchRate;
  return lot;
}

// Each row of the item is a lot, and the last one the newest. Below 0 it takes goods back.
template <class T> bool VisitRows(const FifoVc &entry, const std::function<bool(const StockLot &)> &visit) {
  const auto document = Find<T>(entry.SourceNr);
  for (const auto &row : document.rows() | std::views::reverse)
    if (row.ItemCode == entry.ItemCode)
      if (const StockLot lot = LotOf(*document, row); !lot.quantity.isZero() && !visit(lot)) return false;
  return true;
}

bool VisitEntry(const FifoVc &entry, std::string_view location, const std::function<bool(const StockLot &)> &visit) {
  if (!location.empty() && StockLocation(entry.Location) != location) return true;
  switch (entry.SourceReg) {
  case GoodsInVc::number: return VisitRows<GoodsInVc>(entry, visit);
  case ProdVc::number: return VisitRows<ProdVc>(entry, visit);
  case StockMovVc::number: return location.empty() || VisitRows<StockMovVc>(entry, visit);
  default: return true;
  }
}

void ForEachRow(std::string_view code, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &row)> &visit, std::int32_t withoutReceipt) {
  const auto goesOn = [&](const FifoVc &entry) {
    const bool isLeftOut = entry.SourceReg == GoodsInVc::number && entry.SourceNr == withoutReceipt;
    return isLeftOut || VisitEntry(entry, location, visit);
  };
  const Str<20> item = code;
  Record<FifoVc> entry(FifoVc{.ItemCode = item, .TransDate = day, .InFlag = 1});
  Found place;
  FindRecordBackByKey(FifoVc::number, FifoVc::By::FIFO.name, entry.buffer(), day.empty() ? 2 : 3, false, &place);
  bool found = place.id != NoRecord;
  while (found && entry->ItemCode == item && entry->InFlag && goesOn(*entry))
    found = ReadNthRecordByKey(FifoVc::number, FifoVc::By::FIFO.name, --place.position, entry.buffer());
}

} // namespace

// What a row takes back came in before it, maybe long before. So from the first such row on all others are read.
void ForEachLot(std::string_view item, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &lot)> &visit, std::int32_t withoutReceipt) {
  std::vector<StockLot> rest;
  const auto visitRow = [&](const StockLot &row) {
    if (rest.empty() && row.quantity > 0) return visit(row);
    rest.push_back(row);
    return true;
  };
  ForEachRow(item, location, day, visitRow, withoutReceipt);
  for (std::size_t row = rest.size(); row-- > 0;)
    if (rest[row].quantity < 0) TakeBack(std::span(rest).subspan(row + 1), -rest[row].quantity, rest[row].unitCost);
  for (const StockLot &lot : rest)
    if (lot.quantity > 0 && !visit(lot)) return;
}

std::vector<StockLot> TakeBack(std::span<StockLot> lots, const m4val &quantity, const m4val &unitCost) {
  std::vector<StockLot> taken;
  m4val left = quantity;
  for (const bool atAnyCost : {false, true})
    for (StockLot &lot : lots) {
      const m4val part = std::min(left, lot.quantity);
      if (part <= 0 || !(atAnyCost || lot.unitCost == unitCost)) continue;
      lot.quantity -= part;
      left -= part;
      auto same = std::ranges::find(taken, lot.unitCost, &StockLot::unitCost);
      if (same == taken.end()) same = taken.insert(same, {.quantity = 0, .unitCost = lot.unitCost});
      same->quantity += part;
    }
  return taken;
}

bool CostsPerLocation() { return Settings<CostAccBlock>().CostPerLocation; }
