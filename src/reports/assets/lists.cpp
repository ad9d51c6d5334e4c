// Three lists of the fixed assets:
//
//   report 105  for checking which assets are still there
//   report 106  with a value that the user has entered for each asset, such as the insured value (`ListVal`)
//   report 108  with all details
#include "blocks/AssetClassBlock.h"
#include "definitions/language.h"
#include "modules/assets/depreciation.h"
#include "reports/assets/door.h"
#include "reports/links.h"
#include "reports/table.h"
#include "texts/AssetInventory.h"
#include "texts/AssetValues.h"
#include "texts/Assets.h"
#include "texts/ItemReports.h"

void AssetInventory(const RcVc &spec) {
  using namespace texts::AssetInventory;
  const tLongDate &notCountedSince = spec.SelDate1;

  Report report(Title);
  Table table(report, {col::Text(Code, 0), col::Name(Name, 100, 310), col::Figure(Quantity, 370, ftDec3),
                       col::Figure(Checked, 480)});
  table.headings();
  ForAssets(AssetsAskedIn(spec), [&](const AssetVc &asset) {
    // Lists an asset whose last count was on or before the chosen day. With 30 June, an asset
    // counted on 12 May is listed and one counted on 3 July is not. Assets without a count date
    // are tested separately, so they are listed whatever day is chosen. The last column gets the
    // same text for each asset, not a figure from its record.
    if (DateInRange(asset.InventDate, {}, notCountedSince) || asset.InventDate.empty())
      table.line(
          {{asset.Code, LinkOf(asset)}, asset.Name, asset.Qty, GetLangText(texts::ItemReports::CountedQuantity)});
  });
  table.total();
}

void AssetValues(const RcVc &spec) {
  using namespace texts::AssetValues;
  Report report(Title);
  Table table(report, {col::Text(Code, 0), col::Name(Name, 100, 400), col::Sum(Value, 480)});
  table.headings();
  ForAssets(AssetsAskedIn(spec), [&](const AssetVc &asset) {
    // ListVal is taken as it stands in the record, and the sum column adds it to the total printed
    // at the end.
    table.line({{asset.Code, LinkOf(asset)}, asset.Name, asset.ListVal});
  });
  table.total(Total);
}

namespace {

using namespace texts::Assets;

// Prints the fields of an asset that are not empty.
void PrintDetails(Report &report, const AssetVc &asset) {
  const auto print = [&](int label, const FieldValue &value, const FieldValue &more = "") {
    // One filled value is enough for a line, so an acquisition value without a date still appears
    // with its label.
    if (!value.shown().empty() || !more.shown().empty())
      report.line().labelRight(200, label).at(220, value).between(300, 480, more);
  };
  // The class may be missing from the settings. Then the code is printed without a name.
  const auto *assetClass = FindSettings(&AssetClassBlock::Code, asset.ATClass);
  print(Class, asset.ATClass, assetClass ? assetClass->Name.view() : "");
  print(Person, asset.EMCode);
  print(Location, asset.Location);
  print(SerialNo, asset.SerialNr);
  print(Acquired, asset.AcqDate, asset.AcqVal);
  print(DisposedOf, asset.DispDate, asset.DispVal);
  print(Objects, asset.Objects);
  print(DepreciatedBeforeTakeover, asset.PriorDepr);
  print(LastCounted, asset.InventDate);
  print(ListedValue, asset.ListVal);
  print(Comment, asset.Comment);
}

void PrintHistory(Report &report, const AssetVc &asset) {
  // An asset without rows gets no table, not even its headings.
  if (RowsOf(asset).empty()) return;
  Table table(report,
              {col::Text(Date, 100), col::Text(Model1, 220), col::Text(Model2, 300), col::Figure(AssetValue, 400)});
  table.headings(false);
  // The rule is drawn by hand because it is light and spans only 100 to 400, the width of this
  // inner table.
  report.rule(100, 400, lightRule);
  for (const AssetVc::Row &row : RowsOf(asset)) table.line({row.TransDate, row.Model1, row.Model2, row.NewVal});
}

// The last value in the asset's rows (`NewVal`), or its acquisition value if no row has one.
m4val ValueOf(const AssetVc &asset) {
  // Later rows replace earlier ones: an acquisition value of 1000 and rows with 1200, blank and
  // 900 give 900. The test is for blank, not for zero, so a row that sets the value to 0 counts
  // and does not fall back to the acquisition value.
  m4val value = asset.AcqVal;
  for (const AssetVc::Row &row : RowsOf(asset))
    if (!row.NewVal.isBlank()) value = row.NewVal;
  return value;
}

} // namespace

void AssetsInFull(const RcVc &spec) {
  Report report(Title);
  Table table(report, {col::Text(Code, 0), col::Name(Name, 100, 400), col::Sum(Value, 480)});
  table.headings();
  ForAssets(AssetsAskedIn(spec), [&](const AssetVc &asset) {
    // Keeps the asset's own line together with the start of its details. The details can take
    // eleven lines, and the history follows them, so a long entry may still continue on the next
    // page.
    report.keepTogether(10);
    table.line({{asset.Code, LinkOf(asset)}, asset.Name, ValueOf(asset)});
    PrintDetails(report, asset);
    PrintHistory(report, asset);
    report.line(10);
  });
  table.total();
}
