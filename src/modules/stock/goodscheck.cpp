#include "modules/stock/goodscheck.h"

#include "ledger/stock/quantities.h"
#include "messages/Stock.h"

#include <map>
#include <tuple>

GoodsFault FaultOfStock(std::span<const GoodsMove> moves) {
  std::map<std::pair<std::string, std::string>, m4val> leaving; // quantities by item and location
  for (const GoodsMove &move : moves) {
    const m4val taken = leaving[{move.item.str(), move.location.str()}] -= move.quantity;
    if (move.quantity < 0 && IsKeptInStock(move.item) && GetStockLevel(move.item, move.location).InStock < taken)
      return {msg::NotEnoughInStock, move.row};
  }
  return {};
}

GoodsFault FaultOfSerialNumbers(std::span<const GoodsMove> moves) {
  std::map<std::tuple<std::string, std::string, std::string>, m4val> leaving; // by item, serial number and location
  for (const GoodsMove &move : moves) {
    if (move.isComponent || move.quantity.isZero()) continue;
    const m4val taken = leaving[{move.item.str(), move.serialNumber.str(), move.location.str()}] -= move.quantity;
    int fault = FaultOfSerialNumber(*Find<ItemVc>(move.item), move.serialNumber, move.location, taken);
    // If both messages are true, the user sees "not in stock", and not "wrong quantity".
    if (fault == msg::SerialNumberQuantity && taken > 0 &&
        !IsSerialNumberInStock(move.item, move.serialNumber, move.location, taken))
      fault = msg::SerialNumberNotInStock;
    if (fault) return {fault, move.row};
  }
  return {};
}
