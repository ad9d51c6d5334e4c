// Report 12: the items. Report 74: a list for counting the stock. Report 98: the stock locations.
#include "core/needs.h"
#include "ledger/stock/quantities.h"
#include "registers/LocationVc.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/ItemList.h"
#include "texts/ItemReports.h"
#include "texts/Locations.h"
#include "texts/StocktakingList.h"
#include "values/ItemKind.h"

namespace words = texts::ItemReports;

void ItemList(const RcVc &spec) {
  using namespace texts::ItemList;
  const AskedItems asked = ItemsAskedFor(spec);
  Report report(Title);
  Table table(report, {col::Text(words::Item, 0), col::Name(words::Name, 90, 265),
                       col::Text(words::Group, 270).only(!IsSmallEdition()), col::Text(words::Unit, 315),
                       col::Text(InvCode, 360), col::Figure(Price, 480, ftDec23)});
  table.headings();
  ForItems(asked, [&](Record<ItemVc> &item) {
    if (asked.order == ListOrder::byGroup) InItemGroup(table, item->Group);
    table.line({{item->Code, LinkOf(item)}, item->Name, item->Group, item->Unit, item->InvCode, item->Price});
  });
  table.total();
}

void StocktakingList(const RcVc &spec) {
  using namespace texts::StocktakingList;
  const std::string_view shelves = spec.SelText2, location = spec.SelText5;
  const bool byShelf = spec.RepVariant == 1;

  Report report(Title);
  Table table(report,
              {col::Text(InvCode, 0).only(!byShelf), col::Text(Item, byShelf ? 0 : 55), col::Name(Name, 130, 295),
               col::Text(Unit, 300), col::Figure(InStock, 400, ftDec3), col::Figure(words::Counted, 480)});
  table.headings();
  const auto print = [&](Record<ItemVc> &item) {
    if (item->ItemType != ItemKind::stocked || !IsInRange(item->Code, spec.SelText1) ||
        !IsInRange(item->Group, spec.SelText3) || !IsInRange(item->InvCode, shelves))
      return;
    if (byShelf) table.group({.key = item->InvCode, .headed = !item->InvCode.empty()});
    table.line({item->InvCode,
                {item->Code, LinkOf(item)},
                item->Name,
                item->Unit,
                GetStockLevel(item->Code, location).InStock,
                GetLangText(words::CountedQuantity)});
  };
  if (byShelf)
    for (auto &item : Walk(ItemVc::By::InvCode).within(SplitRange(shelves)).breakable()) print(item);
  else
    ForItems({.codes = spec.SelText1}, print);
  table.total();
}

void LocationList(const RcVc &spec) {
  using namespace texts::Locations;
  Report report(Title);
  Table table(report, {col::Text(Code, 0), col::Name(Name, 65, 195), col::Name(Address, 200, 325),
                       col::Text(Telephone, 330), col::Text(Fax, 410)});
  table.headings();
  for (auto &location : Walk<LocationVc>().within(SplitRange(spec.SelText1)).breakable()) {
    report.keepTogether(3);
    table.line({{location->Code, LinkOf(location)}, location->Name, location->Addr1, location->Phone, location->Fax});
    if (!location->Contact.empty() || !location->Addr2.empty()) table.line({{}, location->Contact, location->Addr2});
    if (!location->Addr3.empty()) table.line({{}, {}, location->Addr3});
    report.rule();
  }
}
