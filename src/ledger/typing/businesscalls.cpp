#include "ledger/typing/businesscalls.h"

#include "database/records/ranges.h"
#include "database/records/records.h"
#include "ledger/door.h"
#include "ledger/money/prices.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/recipes.h"
#include "registers/ItemVc.h"
#include "registers/PercentRuleVc.h"
#include "registers/UserVc.h"
#include "values/ItemKind.h"

#include <algorithm>

namespace {

// Returns how many units of an item can be made of the components in stock. The component that runs out first decides.
ItemAmounts AmountsOfComponents(std::span<const Component> components, std::string_view location) {
  // How many units can be made of all components in stock, and of those that are not reserved.
  m4val inStock = m4val::blank(), free = m4val::blank();
  const auto lower = [](m4val &least, const m4val &units) { least = least.isBlank() ? units : std::min(least, units); };
  for (const Component &component : components) {
    if (!IsKeptInStock(component.item)) continue;
    const ItemStatusVc level = GetStockLevel(component.item, location);
    lower(inStock, WholeUnits(level.InStock / component.quantity));
    lower(free, WholeUnits((level.InStock - level.Reserved) / component.quantity));
  }
  return {.found = true, .inStock = inStock, .reserved = inStock.isBlank() ? inStock : inStock - free};
}

// A percentage rule has a percentage for each range of item groups. Adds up those whose range includes `group`.
m4val PercentFor(const PercentRuleVc &rule, std::string_view group) {
  m4val percent;
  for (const PercentRuleVc::Row &row : RowsOf(rule))
    if (IsInRange(group, row.Groups)) percent += row.Percent;
  return percent;
}

template <class T> m4val PriceByRule(void *record, int place) {
  T &document = *static_cast<T *>(record);
  const auto rows = RowsOf(document);
  if (place < 0 || place >= std::ssize(rows)) return m4val::blank();
  const Str<5> code = Find<ItemVc>(rows[place].ArtCode)->PriceRule;
  const auto rule = code.empty() ? Record<PercentRuleVc>() : Find<PercentRuleVc>(code);
  if (!rule) return m4val::blank();
  m4val price;
  for (const auto &row : rows) {
    if (&row == &rows[place] || row.RowKind != SalesRow::item) continue;
    if (const auto item = Find<ItemVc>(row.ArtCode))
      price += M4ValDiv100(AmountLessVat(row.VATCode, row.Sum, document.InclVAT) * PercentFor(*rule, item->Group));
  }
  return rows[place].Price =
             ConvertPrice(M4ValRound(price, 2), {}, VatOfPrice(document, rows[place].VATCode)); // with VAT if InclVAT
}

ItemAmounts AmountsOf(std::string_view code, std::string_view location, std::string_view recipe) {
  const auto item = Find<ItemVc>(code);
  if (!item) return {};
  if (item->ItemType == ItemKind::madeOfComponents && !recipe.empty())
    return AmountsOfComponents(ComponentsOf(code, recipe, 1), location);
  const ItemStatusVc level = GetStockLevel(code, location);
  return {true, level.InStock, level.Reserved, level.OnPurchase};
}

void ProposeQuantities(ShipVc &shipment) {
  for (ShipVc::Row &row : RowsOf(shipment)) {
    row.InStock = m4val::blank();
    row.Qty = row.ToShipQty;
    if (Find<ItemVc>(row.ItemCode)->ItemType != ItemKind::stocked) continue;
    row.InStock = GetStockLevel(row.ItemCode, StockLocation(row.Location, shipment.Location)).InStock;
    row.Qty = std::max(std::min(row.ToShipQty, row.InStock), m4val());
  }
}

m4val PriceRow(Register number, void *document, int row) {
  switch (number) {
  case InvoiceVc::number: return PriceByRule<InvoiceVc>(document, row);
  case OrderVc::number: return PriceByRule<OrderVc>(document, row);
  case QTVc::number: return PriceByRule<QTVc>(document, row);
  case ContractVc::number: return PriceByRule<ContractVc>(document, row);
  default: return m4val::blank();
  }
}

// ---- the calls as requests to a server ----------------------------------------------------------------------------------

struct AmountsRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::itemAmounts;
  str255 item, location, recipe;
  ItemAmounts amounts;

  void body(auto &wire) { wire(item, location, recipe); }
  void reply(auto &wire) { wire(amounts.found, amounts.inStock, amounts.reserved, amounts.onPurchase); }
  void serve() { amounts = AmountsOf(item, location, recipe); }
};

struct ShipmentRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::shipmentCosts;
  AnyRecord shipment;

  void body(auto &wire) { wire(RecordIn{ShipVc::number, shipment}); }
  void reply(auto &wire) { body(wire); }
  void serve() { ProposeQuantities(*static_cast<ShipVc *>(shipment.as(ShipVc::number))); }
};

struct UserNameRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::userName;
  str255 user, name;

  void body(auto &wire) { wire(user); }
  void reply(auto &wire) { wire(name); }
  void serve() { name = Find<UserVc>(user.view())->UserName; }
};

struct PercentageRequest {
  static constexpr auto code = RequestCode::businessCall;
  static constexpr auto subCommand = BusinessCall::percentageRule;
  static constexpr Register none = -1;
  Register number = none;
  AnyRecord document;
  std::int16_t row = 0;
  m4val price = m4val::blank();

  void body(auto &wire) {
    std::string_view ignored;
    wire(number);
    number == none ? wire.rest(ignored) : wire(RecordIn{number, document}, row);
  }
  void reply(auto &wire) {
    if (number != none) wire(RecordIn{number, document});
    wire(price);
  }
  void serve() {
    if (number != none) price = PriceRow(number, document.as(number), row);
  }
};

} // namespace

ItemAmounts GetItemAmounts(std::string_view item, std::string_view location, std::string_view recipe) {
  return Performed(AmountsRequest{item, location, recipe}).amounts;
}

void SetShipmentCosts(ShipVc &shipment) { Performed(ShipmentRequest{&shipment}); }

str255 UserNameOf(std::string_view user) { return Performed(UserNameRequest{user}).name; }

m4val ApplyRowPercentageRule(Register number, void *document, int row) {
  return Performed(PercentageRequest{number, document, static_cast<std::int16_t>(row)}).price;
}

std::span<const Request> BusinessRequests() {
  static constexpr Request requests[] = {RequestOf<AmountsRequest>, RequestOf<ShipmentRequest>,
                                         RequestOf<UserNameRequest>, RequestOf<PercentageRequest>};
  return requests;
}
