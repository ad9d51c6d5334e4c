#include "ledger/stock/stockqueue.h"

#include "database/records/records.h"
#include "ledger/records/documentkinds.h"
#include "registers/FifoVc.h"
#include "registers/SerialHistVc.h"
#include "registers/SerialStatusVc.h"

#include <algorithm>

namespace {

struct Source {
  Register document;
  std::int32_t number;
  tLongDate date;

  // The document type, or -1 for the outgoing side of a stock movement.
  std::int16_t side(const GoodsMove &move) const {
    return document == StockMovVc::number && move.quantity.isNegative() ? -1 : static_cast<std::int16_t>(document);
  }
  bool bringsIn(const GoodsMove &move) const {
    return document == GoodsInVc::number || document == ProdVc::number || side(move) == StockMovVc::number;
  }
  // Whether rows with the same item share one entry in the stock queue. Otherwise, each row has its own entry. Incoming
  // goods must share one, or the stock value would count them twice.
  bool joinsRows() const { return document != ShipVc::number && document != StockOutVc::number; }
};

template <class T> Source SourceOf(const T &document) {
  return {T::number, document.SerNr, GetRecordDate(T::number, &document)};
}

std::vector<GoodsMove> JoinedMoves(const Source &source, const std::vector<GoodsMove> &moves) {
  std::vector<GoodsMove> joined;
  for (const GoodsMove &move : moves) {
    if (move.item.empty()) continue;
    const auto same = std::ranges::find_if(joined, [&](const GoodsMove &other) {
      return other.item == move.item && other.countsNow == move.countsNow && source.side(other) == source.side(move) &&
             (source.joinsRows() || other.row == move.row);
    });
    if (same == joined.end())
      joined.push_back(move);
    else
      same->quantity += move.quantity;
  }
  return joined;
}

void Queue(const Source &source, const std::vector<GoodsMove> &moves) {
  for (const GoodsMove &move : JoinedMoves(source, moves)) {
    Record<FifoVc> entry;
    entry->ItemCode = move.item;
    entry->Location = move.location;
    entry->SourceReg = source.side(move);
    entry->SourceNr = source.number;
    entry->TransDate = source.date;
    entry->StockFlag = move.countsNow && IsKeptInStock(move.item);
    entry->Qty = move.quantity;
    entry->InFlag = source.bringsIn(move);
    entry->SourceRow = move.row;
    StoreRecord(entry);
  }
}

void CountSerialNumber(const Source &source, const GoodsMove &move) {
  if (move.serialNumber.empty() || !HasSerialNumbers(move.item)) return;
  Record<SerialStatusVc> status = Find<SerialStatusVc>(move.item, move.serialNumber, move.location);
  status->SerialItem = move.item;
  status->SerialNo = move.serialNumber;
  status->SerialLocation = move.location;
  status->SerialQty += move.quantity;
  StoreRecord(status);

  Record<SerialHistVc> history;
  history->ItemCode = move.item;
  history->Location = move.location;
  history->SerialNr = move.serialNumber;
  history->TransDate = source.date;
  history->SourceReg = source.side(move);
  history->SourceNr = source.number;
  StoreRecord(history);
}

template <class T> void EnterMoves(const T &document) {
  const Source source = SourceOf(document);
  const auto moves = MovesOf(document);
  Queue(source, moves);
  for (const GoodsMove &move : moves)
    if (move.countsNow) CountSerialNumber(source, move);
}

} // namespace

void EnterInStockQueue(const GoodsInVc &receipt) { EnterMoves(receipt); }
void EnterInStockQueue(const ShipVc &shipment) { EnterMoves(shipment); }
void EnterInStockQueue(const StockOutVc &issue) { EnterMoves(issue); }
void EnterInStockQueue(const StockMovVc &movement) { EnterMoves(movement); }
void EnterInStockQueue(const ProdVc &production) { EnterMoves(production); }
void EnterInStockQueue(const InvoiceVc &invoice) { EnterMoves(invoice); }
