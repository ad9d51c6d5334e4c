#include "ledger/stock/lots.h"

#include "blocks/CostAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/stock/goods.h"
#include "registers/FifoVc.h"

#include <ranges>

namespace {

StockLot LotOf(const GoodsInVc &receipt, const GoodsInVc::Row &row) {
  return {GoodsInVc::number, receipt.SerNr,      receipt.TransDate, row.Qty,
          row.UnitCost,      receipt.CurncyCode, receipt.ExchRate};
}

StockLot LotOf(const ProdVc &production, const ProdVc::Row &row) {
  return {ProdVc::number, production.SerNr, production.TransDate, row.MakeQty * production.ProdQty, row.UnitCost};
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

// Each row of the item is a lot, and the last one the newest.
template <class T> bool VisitRows(const FifoVc &entry, const std::function<bool(const StockLot &)> &visit) {
  const auto document = Find<T>(entry.SourceNr);
  for (const auto &row : document.rows() | std::views::reverse)
    if (row.ItemCode == entry.ItemCode)
      if (const StockLot lot = LotOf(*document, row); lot.quantity > 0 && !visit(lot)) return false;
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

} // namespace

void ForEachLot(std::string_view code, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &lot)> &visit) {
  const Str<20> item = code;
  Record<FifoVc> entry(FifoVc{.ItemCode = item, .TransDate = day, .InFlag = 1});
  Found place;
  FindRecordBackByKey(FifoVc::number, FifoVc::By::FIFO.name, entry.buffer(), day.empty() ? 2 : 3, false, &place);
  bool found = place.id != NoRecord;
  while (found && entry->ItemCode == item && entry->InFlag && VisitEntry(*entry, location, visit))
    found = ReadNthRecordByKey(FifoVc::number, FifoVc::By::FIFO.name, --place.position, entry.buffer());
}

bool CostsPerLocation() { return Settings<CostAccBlock>().CostPerLocation; }
