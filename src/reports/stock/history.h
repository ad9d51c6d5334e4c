// The changes of an item's stock. The registers FifoVc and SerialHistVc list them. Values, and the quantities of serial
// numbers, are read from the documents.
#pragma once

#include "ledger/stock/goods.h"
#include "registers/FifoVc.h"
#include "registers/SerialHistVc.h"

#include <functional>
#include <map>
#include <variant>

int SourceText(int source); // ID of the translated text for the kind of document, such as "Delivery"

struct EntryValue {
  m4val value = m4val::blank(); // in home currency, with the sign of the quantity; blank if the document was deleted
  bool isComponent = false;     // the goods were moved as a component of another item
  std::int32_t order = -1;      // number of the order, if the goods moved with a delivery
};
// Calculates the value of entries in the stock queue (`FifoVc`) at cost. With `atSalesPrices`, goods that were sold
// with an invoice are valued at the price in this invoice.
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
  // Caches the documents, because a large one takes long to read.
  const Document &documentOf(const FifoVc &entry);

  const bool atSalesPrices_;
  std::map<std::pair<int, std::int32_t>, Document> documents_;
};

// Calls `take` each time goods with a serial number came into the stock or left it from `first` to `last`, sorted by
// date. An empty date is no limit. The quantity is negative for goods that left.
using TakeSerialMove = std::function<void(const SerialHistVc &entry, const m4val &quantity)>;
void ForSerialMoves(std::string_view item, const tLongDate &first, const tLongDate &last, const TakeSerialMove &take);
// The serial numbers in stock with their quantities, at the end of `day` or, if it is empty, now. An empty `location`
// means all locations.
std::map<std::string, m4val> SerialNumbersInStock(std::string_view item, std::string_view location,
                                                  const tLongDate &day);
