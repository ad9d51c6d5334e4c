// Whether the stock has what a document wants to move. Its rows are checked together: each takes from what those before
// it have left. They answer as a check does.
#pragma once

#include "blocks/StockBlock.h"
#include "database/records/rules.h"
#include "ledger/stock/goods.h"
#include "messages/Common.h"
#include "registers/LocationVc.h"

struct GoodsFault {
  int message = 0; // 0: there is none
  int row = 0;
};
GoodsFault FaultOfStock(std::span<const GoodsMove> moves);
GoodsFault FaultOfSerialNumbers(std::span<const GoodsMove> moves);

// A location that is named exists, and one has to be named where the company wants it so.
template <class T> int CheckNamedLocation(const T &document, bool isNeeded = false) {
  if (isNeeded && document.Location.empty() && Settings<StockBlock>().LocationRequired)
    return SetFieldError(msg::EnterValue, &T::Location);
  if (document.Location.empty() || Exists<LocationVc>(document.Location)) return 0;
  return SetFieldError(msg::UnknownCode, &T::Location, document.Location);
}
// Deliveries and issues leave from one that exists, also when it is the main one.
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

// Nothing may go below zero, where the company wants it so. Of a recipe there must be the components.
template <class T> int CheckStock(std::span<const GoodsMove> moves, m4val T::Row::*quantity) {
  const GoodsFault fault = Settings<StockBlock>().CheckStockOnApproval ? FaultOfStock(moves) : GoodsFault();
  return fault.message ? SetCellError<T>(fault.message, fault.row, quantity) : 0;
}

// What leaves is there under its number, and a unit that arrives is not.
template <class T> int CheckSerialNumbers(std::span<const GoodsMove> moves) {
  const GoodsFault fault = FaultOfSerialNumbers(moves);
  return fault.message ? SetCellError<T>(fault.message, fault.row, &T::Row::SerialNr) : 0;
}
