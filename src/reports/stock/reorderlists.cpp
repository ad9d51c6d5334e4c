// Reports 11 and 77: the quantities to order. Report 11 is about all stocked items, report 77 about those that have a
// supplier.
#include "ledger/stock/stockneeds.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/ItemReports.h"
#include "texts/PurchaseSuggestions.h"
#include "texts/ReorderList.h"
#include "values/ItemKind.h"

using namespace texts::ReorderList;
namespace words = texts::ItemReports;

namespace {

// The supplier's code for the item, or the item's name if there is none. If the user has not selected a supplier, the
// code of the supplier is added, as in `4711/ACME`.
std::string AtSupplier(const ItemVc &item, const ItemSupplierVc &offer, const SupplierChoice &choice) {
  const std::string name = offer.VEItemCode.empty() ? item.Name.str() : offer.VEItemCode.str();
  return choice.supplier.empty() ? name + "/" + offer.VECode.str() : name;
}

void PrintNeeds(const RcVc &spec, int title, bool ofSuppliers) {
  const SupplierChoice choice{.supplier = spec.SelText2.view(), .anyOfHis = spec.Opt2 == 1};
  const std::string_view location = spec.SelCode1;
  const bool withoutEmpty = spec.Opt4, onlyToOrder = spec.Opt5;
  const AskedItems asked = ItemsAskedFor(spec);

  Report report(title);
  Table table(report, {col::Text(words::Item, 0),
                       col::Name(ofSuppliers ? texts::PurchaseSuggestions::AtSupplier : words::Name, 80, 230),
                       col::Figure(InStock, 272, ftDec3), col::Figure(words::Reserved, 324, ftDec3),
                       col::Figure(words::Available, 376, ftDec3), col::Figure(OnOrder, 428, ftDec3),
                       col::Figure(ToOrder, 480, ftDec3)});
  table.headings();
  ForItems(asked, [&](Record<ItemVc> &item) {
    if (item->ItemType != ItemKind::stocked || item->Closed) return;
    const OrderNeed need = QuantityToOrder(*item, location, choice);
    const ItemStatusVc &stock = need.stock;
    const bool isEmpty = stock.InStock.isZero() && stock.Reserved.isZero() && stock.OnPurchase.isZero();
    if ((ofSuppliers && !need.supplier) || (withoutEmpty && isEmpty) || (onlyToOrder && need.toOrder.isZero())) return;
    if (!choice.supplier.empty() && !need.supplier && FindItemSupplier(item->Code))
      return; // the user selected a supplier, and only others deliver this item
    if (asked.order == ListOrder::byGroup) InItemGroup(table, item->Group);
    table.line({{item->Code, LinkOf(item)},
                ofSuppliers ? AtSupplier(*item, *need.supplier, choice) : item->Name.str(),
                stock.InStock,
                stock.Reserved,
                stock.InStock - stock.Reserved,
                stock.OnPurchase,
                need.toOrder});
  });
  table.total();
}

} // namespace

void ReorderList(const RcVc &spec) { PrintNeeds(spec, Title, false); }
void PurchaseSuggestionList(const RcVc &spec) { PrintNeeds(spec, texts::PurchaseSuggestions::Title, true); }
