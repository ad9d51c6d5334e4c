// Report 78: recipes. Report 119: the items that have a recipe. Report 79: productions. Report 80: how much can be
// produced.
#include "texts/Recipes.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockneeds.h"
#include "registers/RecipeVc.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/ItemReports.h"
#include "texts/ItemsThatCanBeProduced.h"
#include "texts/Productions.h"
#include "texts/RecipeList.h"
#include "texts/StockList.h"
#include "values/ItemKind.h"

#include <algorithm>

namespace words = texts::ItemReports;

namespace {

// Prints the rows of a recipe or of a production. Those of a production also have serial numbers.
template <class T> void PrintRows(Report &report, const T &record) {
  constexpr bool isProduction = std::is_same_v<T, ProdVc>;
  // In a production, the columns move 65 to the left to make room for the serial number: the extra
  // cost ends at 415 instead of 480, and the serial number begins at 422.
  constexpr int shift = isProduction ? 65 : 0;
  Table table(report, {col::Text(words::RecipeItem, 15), col::Name(words::Name, 90, 270 - shift),
                       col::Figure(words::In, 310 - shift, ftDec3), col::Figure(words::Out, 355 - shift, ftDec3),
                       col::Figure(words::UnitCost, 420 - shift), col::Figure(texts::Recipes::ExtraCost, 480 - shift),
                       col::Text(texts::StockList::SerialNo, 422).only(isProduction)});
  table.headings(false);
  for (const auto &row : RowsOf(record)) {
    std::string_view serialNumber;
    // Must be `if constexpr`: the branch is then not compiled for a recipe, so its rows need no
    // field SerialNr. For a recipe the text stays empty, and its column is not shown.
    if constexpr (isProduction) serialNumber = row.SerialNr;
    table.line(
        {{row.ItemCode, links::item}, row.Spec, row.UseQty, row.MakeQty, row.UnitCost, row.ExtraCost, serialNumber});
  }
  report.rule();
}

// If both items and groups were selected, both must be found in the recipe, but not necessarily in
// the same row: one component can match the items and another the groups. A selection that is
// empty lets every recipe pass.
bool HasAskedComponent(const RecipeVc &recipe, const RcVc &spec) {
  const std::string_view items = spec.SelText2, groups = spec.SelText3;
  const auto isItem = [&](const RecipeVc::Row &row) { return IsInRange(row.ItemCode, items); };
  const auto isOfGroup = [&](const RecipeVc::Row &row) { return IsInRange(Find<ItemVc>(row.ItemCode)->Group, groups); };
  return (items.empty() || std::ranges::any_of(RowsOf(recipe), isItem)) &&
         (groups.empty() || std::ranges::any_of(RowsOf(recipe), isOfGroup));
}

} // namespace

void Recipes(const RcVc &spec) {
  using namespace texts::Recipes;
  Report report(Title);
  Table table(report, {col::Text(Recipe, 0), col::Name(words::Name, 90, 270), col::Figure(Cost, 340),
                       col::Figure(RecipeValue, 410), col::Figure(Margin, 480)});
  table.headings();
  // Here SelText1 is a range of recipe codes. The components are selected by SelText2 and
  // SelText3.
  for (auto &recipe : Walk<RecipeVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!HasAskedComponent(*recipe, spec)) continue;
    report.keepTogether(7);
    // The margin is what the recipe makes minus what it uses: 100 - 80 = 20. If the value made is
    // zero, the margin is left blank, because it would only repeat the cost as a loss.
    table.line({{recipe->Code, LinkOf(recipe)},
                recipe->Name,
                recipe->UseSum,
                recipe->MakeSum,
                recipe->MakeSum.isZero() ? m4val::blank() : recipe->MakeSum - recipe->UseSum});
    PrintRows(report, *recipe);
  }
}

void RecipesOfItems(const RcVc &spec) {
  using namespace texts::RecipeList;
  const bool detailed = spec.RepVariant == 1;
  // The groups change only the order of the items; no group headings are printed.
  const ListOrder order = spec.SelText3.empty() ? ListOrder::byCode : ListOrder::byGroup;

  Report report(texts::Recipes::Title);
  Table table(report,
              {col::Text(Item, 0), col::Text(Recipe, 100), col::Figure(Quantity, 250, ftDec3).only(!detailed),
               col::Figure(words::Out, 300, ftDec3).only(!detailed), col::Text(Component, 320).only(!detailed)});
  table.headings();
  // The fields are filled by hand instead of with ItemsAskedFor, because the items are in SelText2
  // in this report. No department is passed.
  ForItems({.codes = spec.SelText2, .groups = spec.SelText3, .order = order}, [&](Record<ItemVc> &item) {
    const auto recipe = item->Recipe.empty() ? Record<RecipeVc>() : Find<RecipeVc>(item->Recipe);
    // Leaves out items without a recipe and items whose recipe code is not found.
    if (!recipe) return;
    if (detailed) {
      report.keepTogether(7);
      // Two cells are enough, because the other three columns are not shown in this layout.
      table.line({{item->Code, LinkOf(item)}, {recipe->Code, LinkOf(recipe)}});
      return PrintRows(report, *recipe);
    }
    // The loop below would print nothing for a recipe without rows, so the item gets a line that
    // says so.
    if (recipe.rows().empty())
      table.line({{item->Code, LinkOf(item)}, {recipe->Code, LinkOf(recipe)}, {}, {}, GetLangText(NoComponents)});
    std::string_view itemCode = item->Code, recipeCode = recipe->Code; // printed on the first line only
    // The exchange returns the code for the first row and leaves an empty text for the following
    // ones, so each item and recipe is named once. A quantity made of zero is left blank, which
    // makes the rows that produce something stand out.
    for (const RecipeVc::Row &row : recipe.rows())
      table.line({{std::exchange(itemCode, {}), LinkOf(item)},
                  {std::exchange(recipeCode, {}), LinkOf(recipe)},
                  row.UseQty,
                  row.MakeQty.isZero() ? m4val::blank() : row.MakeQty,
                  {row.ItemCode, links::item}});
  });
  if (!detailed) table.total();
}

void ProductionJournal(const RcVc &spec) {
  using namespace texts::Productions;
  const bool detailed = spec.RepVariant == 1;
  Report report(Title);
  Table table(report, {col::Text(No, 0), col::Text(Date, 50), col::Text(Recipe, 115), col::Name(words::Name, 200, 365),
                       col::Figure(Quantity, 415, ftDec3), col::Figure(Status, 480)});
  table.headings();
  ForDocuments(spec, &ProdVc::TransDate, [&](Record<ProdVc> &production) {
    if (detailed) report.keepTogether(8);
    // The status is filled only for finished productions and is empty for the others.
    table.line({{production->SerNr, LinkOf(production)},
                production->TransDate,
                production->Recipe,
                production->RecipeName,
                production->ProdQty,
                production->OKFlag ? GetLangText(Finished) : str255()});
    if (!detailed) return;
    // The comment gets a line of its own in the column of the recipe's name, between the
    // production and its rows. An empty comment takes no line.
    if (!production->Comment.empty()) table.line({{}, {}, {}, production->Comment});
    PrintRows(report, *production);
  });
  if (!detailed) table.total();
}

void ItemsThatCanBeProduced(const RcVc &spec) {
  using namespace texts::ItemsThatCanBeProduced;
  const bool detailed = spec.RepVariant, expand = spec.Opt2, byGroup = spec.Opt3;

  Report report(Title);
  Table table(report, {col::Text(Item, 0), col::Name(Name, 90, 265), col::Figure(InStock, 320, ftDec3),
                       col::Figure(Reserved, 380, ftDec3), col::Figure(CanBeMade, 480, ftDec3)});
  // The first two figures stand under the stock and the reserved quantity of the item, at 320 and
  // 380. The quantity used comes in between, and the quantity made ends at 480, under the quantity
  // that can be made.
  Table components(report, {col::Text(texts::RecipeList::Component, 90), col::Figure(words::Available, 320, ftDec3),
                            col::Figure(ComponentReserved, 380, ftDec3), col::Figure(words::In, 430, ftDec3),
                            col::Figure(words::Out, 480, ftDec3)});
  table.headings();
  ForItems(ItemsAskedFor(spec, byGroup), [&](Record<ItemVc> &item) {
    // Only these two kinds of item are considered, and only if they have a recipe. The test comes
    // before InItemGroup, so that a group without such items gets no heading.
    const bool isGoods = item->ItemType == ItemKind::stocked || item->ItemType == ItemKind::madeOfComponents;
    if (!isGoods || item->Recipe.empty()) return;
    if (byGroup) InItemGroup(table, item->Group);
    // Gives both the quantity that can be made and the list of components behind it, so the
    // detailed layout needs no second calculation. `expand` is the user's choice and is passed on
    // unchanged.
    const Producible producible = RecipeProducibleQuantity(item->Code, item->Recipe, expand);
    const ItemStatusVc stock = GetStockLevel(item->Code);
    if (detailed) report.keepTogether(7);
    table.line({{item->Code, LinkOf(item)}, item->Name, stock.InStock, stock.Reserved, producible.quantity});
    if (!detailed) return;
    // The headings are repeated for each item, because its components follow the item's own line,
    // which has other columns.
    components.headings(false);
    for (const ComponentNeed &need : producible.components)
      components.line({{need.item, links::item}, need.available, need.reserved, need.used, need.made});
    report.rule();
  });
  // In the detailed layout each item has already ended with a rule.
  if (!detailed) table.total();
}
