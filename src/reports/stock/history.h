// The changes of an item's stock. The stock queue (`FifoVc`) and the history of serial numbers (`SerialHistVc`) do not
// have the value of the goods, nor the quantity with a serial number. These are read from the documents.
#pragma once

#include "ledger/stock/goods.h"
#include "registers/FifoVc.h"
#include "registers/SerialHistVc.h"

#include <functional>
#include <map>
#include <variant>

int SourceText(int source); // language text for the kind of document

struct EntryValue {
  m4val value = m4val::blank(); // in home currency, with the sign of the quantity; blank if the document was deleted
  bool isComponent = false;     // the goods were moved as a component of another item
  std::int32_t order = -1;      // for a delivery: the number of its order
};
// Calculates the value of entries in the stock queue (`FifoVc`), at cost. With `atSalesPrices`, goods on invoices are
// valued at their sales price. Caches the documents that it read last: a document has entries for many items, and a
// large one takes long to read.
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

// Calls `take` for each change of the item's serial numbers from `first` to `last`, by date. An empty date is no limit.
// The quantity is negative for goods that left the stock.
using TakeSerialMove = std::function<void(const SerialHistVc &entry, const m4val &quantity)>;
void ForSerialMoves(std::string_view item, const tLongDate &first, const tLongDate &last, const TakeSerialMove &take);
// The serial numbers in stock with their quantities, at the end of `day` or, if it is empty, now. An empty `location`
// means all locations.
std::map<std::string, m4val> SerialNumbersInStock(std::string_view item, std::string_view location,
                                                  const tLongDate &day);
