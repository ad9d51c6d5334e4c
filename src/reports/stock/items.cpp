#include "reports/stock/items.h"

#include "ledger/stock/quantities.h"
#include "registers/CustCatVc.h"
#include "registers/ItemGroupVc.h"

AskedItems ItemsAskedFor(const RcVc &spec) {
  return {.codes = spec.SelText1, .groups = spec.SelText3, .department = spec.SelText5, .order = ListOrder(spec.Opt3)};
}

AskedItems ItemsAskedFor(const RcVc &spec, bool byGroup) {
  AskedItems asked = ItemsAskedFor(spec);
  asked.order = byGroup ? ListOrder::byGroup : ListOrder::byCode;
  return asked;
}

void InItemGroup(Table &table, std::string_view code, Table::Group how) {
  const auto group = Find<ItemGroupVc>(code);
  how.key = code;
  how.name = group->Name;
  table.group(how);
}

void InCategory(Table &table, std::string_view code) {
  const auto category = Find<CustCatVc>(code);
  table.group({.key = code, .name = category->Name});
}

// Goods that came in before the company used locations are at no location. They are printed in a last line, without a
// location: the whole stock minus the stock of all locations.
void PrintStockByLocation(Report &report, std::string_view item, const tLongDate &day, int place) {
  const auto print = [&](std::string_view location, const m4val &quantity) {
    if (!quantity.isZero()) report.line().at(120, location).right(place, {quantity, ftDec3});
  };
  m4val rest = GetStockLevelAtDate(item, {}, day);
  for (auto &status : Walk<ItemStatusVc>(Str<20>(item))) {
    if (status->Location.empty()) continue;
    const m4val quantity = GetStockLevelAtDate(item, status->Location, day);
    print(status->Location, quantity);
    rest -= quantity;
  }
  print({}, rest);
}
