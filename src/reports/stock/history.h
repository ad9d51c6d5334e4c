// What has happened to an item. The stock queue and the history of serial numbers tell when, where and by which document;
// what the goods were worth, and how many had a number, is looked up there.
#pragma once

#include "ledger/stock/goods.h"
#include "registers/FifoVc.h"
#include "registers/SerialHistVc.h"

#include <functional>
#include <map>
#include <variant>

int SourceText(int source); // the name of that kind of document, in the language

struct EntryValue {
  m4val value = m4val::blank(); // in home currency, with the sign of the quantity; blank when its document has gone
  bool isComponent = false;     // the goods left as part of another item
  std::int32_t order = -1;      // that a delivery was for
};
// At their cost; with `atSalesPrices` goods on invoices at what they were sold for. A document has entries of many items,
// and a large one takes long to read, so the last ones are remembered.
class EntryValues {
public:
  explicit EntryValues(bool atSalesPrices) : atSalesPrices_(atSalesPrices) {}
  EntryValue of(const FifoVc &entry);

private:
  struct Document {
    std::variant<Record<GoodsInVc>, Record<InvoiceVc>, Record<ShipVc>, Record<ProdVc>, Record<StockOutVc>,
                 Record<StockMovVc>>
        record;
    std::vector<GoodsMove> moves;
  };
  const Document &documentOf(const FifoVc &entry);

  const bool atSalesPrices_;
  std::map<std::pair<int, std::int32_t>, Document> documents_;
};

// In the order of their days, of which an empty one is open. A quantity below 0 has left.
using TakeSerialMove = std::function<void(const SerialHistVc &entry, const m4val &quantity)>;
void ForSerialMoves(std::string_view item, const tLongDate &first, const tLongDate &last, const TakeSerialMove &take);
// At the end of the day, or now; at a location, or at all of them.
std::map<std::string, m4val> SerialNumbersInStock(std::string_view item, std::string_view location,
                                                  const tLongDate &day);
