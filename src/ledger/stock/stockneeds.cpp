#include "ledger/stock/stockneeds.h"

#include "database/records/records.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/recipes.h"

#include <algorithm>

namespace {

m4val Available(const ItemStatusVc &stock) { return stock.InStock - stock.Reserved + stock.OnPurchase; }

m4val Shortfall(const ItemVc &item, const m4val &available) {
  return available < item.MinLevel ? item.MinLevel - available : m4val::blank();
}

// How many units of the item one production makes. If the recipe does not list the item as made, it makes one unit.
m4val UnitsMade(const RecipeVc &recipe, std::string_view item) {
  const m4val yield = YieldOf(recipe, item);
  return yield > 0 ? yield : 1;
}

// Adds up the components that productions use, through all levels of recipes.
class Needs {
public:
  explicit Needs(bool expand) : expand_(expand) {}

  void add(const Str<20> &item, const RecipeVc &recipe, const m4val &productions) {
    chain_.push_back(item);
    for (const RecipeVc::Row &row : RowsOf(recipe))
      if (row.UseQty > 0 && row.ItemCode != item)
        if (const auto component = Find<ItemVc>(row.ItemCode))
          addComponent(*component, row.UseQty * productions, row.MakeQty * productions);
    chain_.pop_back();
  }

  std::vector<ComponentNeed> components; // in the order in which they first appear

private:
  // An item that is a component of itself is not divided into components again: it has to come from the stock.
  void addComponent(const ItemVc &item, const m4val &used, const m4val &made) {
    if (expand_ && !item.Recipe.empty() && !std::ranges::count(chain_, item.Code))
      if (const auto recipe = Find<RecipeVc>(item.Recipe))
        return add(item.Code, *recipe, used / UnitsMade(*recipe, item.Code));
    auto need = std::ranges::find(components, item.Code, &ComponentNeed::item);
    if (need == components.end()) need = components.insert(need, {item.Code});
    need->used += used;
    need->made += made;
  }

  bool expand_;
  std::vector<Str<20>> chain_; // the item that is made, then its component, then a component of that, and so on
};

} // namespace

Record<ItemSupplierVc> FindItemSupplier(std::string_view item, const SupplierChoice &choice) {
  if (choice.anyOfHis) return Find(ItemSupplierVc::By::Vendor, choice.supplier, item);
  auto offer = Find(ItemSupplierVc::By::DefaultChoice, item, std::int16_t{1});
  return choice.supplier.empty() || offer->VECode == choice.supplier ? offer : Record<ItemSupplierVc>();
}

OrderNeed QuantityToOrder(const ItemVc &item, std::string_view location, const SupplierChoice &choice) {
  const ItemStatusVc stock = GetStockLevel(item.Code, location);
  const m4val lacking = item.Closed ? m4val::blank() : Shortfall(item, Available(stock));
  OrderNeed need{stock, Available(stock), lacking, FindItemSupplier(item.Code, choice)};
  if (!need.supplier || lacking.isBlank()) return need;
  need.toOrder = lacking < need.supplier->OrdThreshold ? m4val::blank() : std::max(lacking, need.supplier->MinOrdQty);
  return need;
}

ProductionNeed ProductionRunsForShortfall(const ItemVc &item) {
  const m4val shortfall = Shortfall(item, Available(GetStockLevel(item.Code)));
  const m4val yield = item.Recipe.empty() ? 0 : YieldOf(*Find<RecipeVc>(item.Recipe), item.Code);
  if (yield <= 0) return {shortfall, m4val::blank()};
  const m4val runs = shortfall.isBlank() ? 0 : WholeUnits(shortfall / yield);
  return {shortfall, runs * yield < shortfall ? runs + 1 : runs};
}

Producible RecipeProducibleQuantity(std::string_view item, std::string_view code, bool expand) {
  const auto recipe = Find<RecipeVc>(code);
  if (!recipe || !Exists<ItemVc>(item)) return {};
  // Calculates with a million productions, to avoid rounding errors in small quantities.
  const m4val many = 1'000'000;
  Needs needs(expand);
  needs.add(item, *recipe, many);
  if (needs.components.empty()) return {};

  const m4val units = many * UnitsMade(*recipe, item);
  m4val least = m4val::blank();
  for (ComponentNeed &need : needs.components) {
    if (IsKeptInStock(need.item)) {
      const ItemStatusVc stock = GetStockLevel(need.item);
      need.available = stock.InStock - stock.InShipments;
      need.reserved = stock.Reserved;
      const m4val enoughFor = WholeUnits(std::max(need.available, m4val()) * units / need.used);
      least = least.isBlank() ? enoughFor : std::min(least, enoughFor);
    }
    need.used = need.used / many;
    need.made = need.made.isZero() ? m4val::blank() : need.made / many;
  }
  return {least, std::move(needs.components)};
}
