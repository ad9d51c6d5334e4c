/*
 * Adds six reports on fixed assets to the list of reports, each with its number, the function that
 * prints it and its page head. The phrases for the selections are built once and shared: the two
 * depreciation reports have one head, the three lists another, and the summary has a shorter one
 * of its own.
 */
#include "reports/assets/door.h"

#include "output/phrases.h"
#include "texts/AssetDepreciation.h"
#include "texts/AssetInventory.h"
#include "texts/AssetSummary.h"
#include "texts/Assets.h"

using namespace phrases;

void JoinAssetReports() {
  const Phrase assets =
      Either(Labelled(Selections::Asset, &Asked::SelText1, " "), Always(texts::AssetSummary::AllAssets));
  const Phrase assetClass = Labelled(Selections::AssetClass, &Asked::SelText3, " ");
  const Phrase assetLocation = Labelled(texts::Assets::Location, &Asked::SelText5, " ");
  // The model is worded from Opt2: 0 stands for model 1, other values for model 2.
  const PageHead ofDepreciation = {
      InPeriod(),    {2, OneOf(&Asked::Opt2, {{0, Selections::DepreciationModel1}}, Selections::DepreciationModel2)},
      assets,        assetClass,
      assetLocation, When(&Asked::Opt83, texts::AssetDepreciation::ByDays)};
  // The lists show assets without regard to a period, so this head has no period phrase.
  const PageHead ofAssetLists = {assets, assetClass, Labelled(texts::Assets::Person, &Asked::SelText2, " "),
                                 assetLocation, Labelled(texts::AssetInventory::NotCountedSince, &Asked::SelDate1)};
  static const Run runs[] = {
      {.number = 99, .body = AssetDepreciation, .head = ofDepreciation},
      {.number = 105, .body = AssetInventory, .head = ofAssetLists},
      {.number = 106, .body = AssetValues, .head = ofAssetLists},
      {.number = 108, .body = AssetsInFull, .head = ofAssetLists},
      {.number = 109, .body = DepreciationJournal, .head = ofDepreciation},
      {.number = 169, .body = AssetSummary, .head = {InPeriod(), assets, assetClass}},
  };
  reports.add(runs);
}
