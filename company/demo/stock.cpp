// Other stock movements of the year: some goods are kept in a summer depot, some are packed as cooking sets, and a few
// are given away or found damaged.
#include "demo.h"
#include "ledger/records/recordworks.h"
#include "ledger/stock/quantities.h"
#include "modules/stock/productions.h"
#include "registers/LocationVc.h"
#include "registers/RecipeVc.h"

namespace {

using Goods = std::vector<Pieces>;

// Makes the stock records for March, April, May, September and November, with movements,
// productions and issues dated on a workday found from the 16th. Such a record comes from
// `Approved`, gets its rows and is then entered. `InStock` is a running count beside these
// records, so code that adds rows must also change the count by the same quantities. The months
// build on each other: September brings back what May has put in the depot.
const Goods forTheSummer = {{"BOOT-H", 4}, {"JACKET", 4}, {"MAT", 8}, {"GAS", 40}, {"MAP-J", 10}};
const Goods cookingSet = {{"STOVE", 1}, {"GAS", 2}};

Str<60> NameOf(const char *item) { return Str<60>(In(Named(items, item).name)); }

// Takes the goods from stock, or as many as there are. Returns the quantity that was taken.
int Take(const Pieces &goods) {
  // If 12 are asked for and 7 are there, 7 are taken; the next call returns 0, and the caller
  // writes no row.
  const int quantity = std::min(goods.quantity, InStock(goods.item));
  InStock(goods.item) -= quantity;
  return quantity;
}

template <class T> Record<T> Approved(const tLongDate &day, const char *comment) {
  auto document = NewRecord<T>();
  document->SerNr = Number<T>();
  document->TransDate = day;
  document->Comment = In(comment);
  document->OKFlag = 1;
  return document;
}

void OpenDepot() {
  Record<LocationVc> depot(LocationVc{.Code = "DEPOT", .Name = In("Summer depot in Åre")});
  depot->Addr1 = In("Fjällgårdsvägen 3");
  depot->Addr3 = In("830 13 Åre");
  Enter(depot);
}

// `howMany` also changes the count in `InStock`, so it must be called just once for each of the
// goods. With `Take` the count falls, with `BringBack` it rises.
void Move(const tLongDate &day, const char *from, const char *to, const char *comment, int (*howMany)(const Pieces &)) {
  auto movement = Approved<StockMovVc>(day, comment);
  movement->RegDate = day;
  movement->FrLocation = from;
  movement->ToLocation = to;
  for (const Pieces &goods : forTheSummer)
    if (const int quantity = howMany(goods))
      AddRow(*movement, {.ItemCode = goods.item, .Qty = quantity, .Spec = NameOf(goods.item)});
  WorkOutRecord(CreateFrom::stockMovementCosts, movement.buffer());
  Enter(movement);
}

// The quantity that comes back from the summer depot. The maps and half of the gas stay there for the winter.
int BringBack(const Pieces &goods) {
  // The depot's own level counts, not the list, since `Take` may have sent less than the list asks
  // for. Of 40 gas 20 come back, of 7 only 3.
  const int there = M4ValToInt(GetStockLevel(goods.item, "DEPOT").InStock);
  const std::string_view item = goods.item;
  const int quantity = item == "MAP-J" ? 0 : item == "GAS" ? there / 2 : there;
  InStock(goods.item) += quantity;
  return quantity;
}

void DescribeCookingSet() {
  auto item = NewRecord<ItemVc>();
  item->Code = item->Recipe = "COOKSET";
  item->Name = "Cooking set, stove with gas";
  item->Unit = "PCS";
  item->Group = "GOODS";
  item->Price = 790;

  const m4val none = m4val::blank();
  Record<RecipeVc> recipe(RecipeVc{.Code = item->Code, .Name = item->Name, .ProdQty = 5, .WorkTime = none});
  for (const auto &[code, quantity] : cookingSet) {
    const m4val cost = Money(Named(items, code).cost);
    AddRow(*recipe, {code, NameOf(code), quantity, none, cost, none});
    item->CostPrice += cost * quantity;
  }
  // The set's own row has its quantity in the second place, the rows of its parts in the first.
  // Its cost is the sum from the loop above.
  AddRow(*recipe, {item->Code, item->Name, none, 1, item->CostPrice, none});
  recipe->UseSum = recipe->MakeSum = item->CostPrice;
  Enter(item);
  Enter(recipe);
}

void PackCookingSets(const tLongDate &day) {
  auto production = Approved<ProdVc>(day, "For the shop window");
  production->Recipe = "COOKSET";
  LoadRecipeRows(*production);
  for (const auto &[code, quantity] : cookingSet) InStock(code) -= quantity * M4ValToInt(production->ProdQty);
  WorkOutRecord(CreateFrom::productionCosts, production.buffer());
  Enter(production);
}

void Issue(const tLongDate &day, const char *account, const char *comment, const Goods &all) {
  auto issue = Approved<StockOutVc>(day, comment);
  issue->Account = account;
  issue->Objects = "WHOLE";
  for (const Pieces &goods : all)
    if (const int quantity = Take(goods))
      AddRow(*issue, {.ItemCode = goods.item, .Spec = NameOf(goods.item).view(), .Qty = quantity});
  Enter(issue);
}

} // namespace

void LookAfterStock(int month) {
  const tLongDate day = Workday(Day(month, 16));
  switch (month) {
  case 3: return Issue(day, "5910", "Samples for the outdoor fair", {{"SOCKS", 12}, {"BAR", 40}});
  // The comma keeps the order: the recipe must be entered before the production names it.
  case 4: return DescribeCookingSet(), PackCookingSets(day);
  case 5: return OpenDepot(), Move(day, "MAIN", "DEPOT", "For the summer season", Take);
  case 9: return Move(day, "DEPOT", "MAIN", "Back after the season", BringBack);
  case 11: return Issue(day, "4990", "Found damaged at the count", {{"MAT", 2}, {"TROUS", 1}});
  }
}
