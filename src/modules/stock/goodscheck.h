// Checks whether the goods that a document moves are in stock. Its rows are checked together: a row can only take what
// the rows above it have left. The Check... functions return 0, or the error that stops the document from being stored.
#pragma once

#include "blocks/StockBlock.h"
#include "database/records/rules.h"
#include "ledger/stock/goods.h"
#include "messages/Common.h"
#include "registers/LocationVc.h"

struct GoodsFault {
  int message = 0; // 0: no fault
  int row = 0;
};
GoodsFault FaultOfStock(std::span<const GoodsMove> moves);
GoodsFault FaultOfSerialNumbers(std::span<const GoodsMove> moves);

// Refuses a location that does not exist. With `isNeeded`, it also refuses an empty location if
// the settings require one.
template <class T> int CheckNamedLocation(const T &document, bool isNeeded = false) {
  if (isNeeded && document.Location.empty() && Settings<StockBlock>().LocationRequired)
    return SetFieldError(msg::EnterValue, &T::Location);
  if (document.Location.empty() || Exists<LocationVc>(document.Location)) return 0;
  return SetFieldError(msg::UnknownCode, &T::Location, document.Location);
}
// For documents that take goods out of the stock. If the document has no location, its goods leave the company's main
// location, so the main location has to exist.
template <class T> int CheckLocation(const T &document, bool isNeeded = true) {
  if (const int error = CheckNamedLocation(document, isNeeded)) return error;
  const Str<10> location = StockLocation(document.Location);
  if (location.empty() || Exists<LocationVc>(location)) return 0;
  return SetFieldError(msg::UnknownCode, &T::Location, location);
}
template <class T> int CheckLocationsOfRows(const T &document) {
  for (int place = 0; const auto &row : RowsOf(document)) {
    if (!row.Location.empty() && !Exists<LocationVc>(row.Location))
      return SetCellError<T>(msg::UnknownCode, place, &T::Row::Location, row.Location);
    place++;
  }
  return 0;
}

// Refuses a document that takes more than there is in stock, if the settings ask for that check. If an item has a
// recipe, its components have to be in stock.
template <class T> int CheckStock(std::span<const GoodsMove> moves, m4val T::Row::*quantity) {
  const GoodsFault fault = Settings<StockBlock>().CheckStockOnApproval ? FaultOfStock(moves) : GoodsFault();
  return fault.message ? SetCellError<T>(fault.message, fault.row, quantity) : 0;
}

// Goods can only leave the stock under a serial number that is in stock. A unit can only arrive under a serial number
// that is not in stock yet.
template <class T> int CheckSerialNumbers(std::span<const GoodsMove> moves) {
  const GoodsFault fault = FaultOfSerialNumbers(moves);
  return fault.message ? SetCellError<T>(fault.message, fault.row, &T::Row::SerialNr) : 0;
}
