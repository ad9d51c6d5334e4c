// Depreciation reaches the ledger as simulations, which the bookkeeper looks at before he makes transactions of them.
#include "blocks/AssetClassBlock.h"
#include "core/userbreak.h"
#include "definitions/language.h"
#include "ledger/books/ledgerrows.h"
#include "ledger/books/objects.h"
#include "ledger/money/lookups.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/numbers.h"
#include "messages/Assets.h"
#include "messages/Common.h"
#include "modules/assets/depreciation.h"
#include "modules/assets/door.h"
#include "texts/DepreciationPostings.h"

namespace {

constexpr std::size_t mostRows = 80;

// The first class stands in for one that is unknown. Null when it lacks an account.
const AssetClassBlock *ClassToPost(const AssetVc &asset) {
  const auto classes = SettingsRows<AssetClassBlock>();
  const auto *found = FindSettings(&AssetClassBlock::Code, asset.ATClass);
  if (!found && !classes.empty()) found = &classes.front();
  return found && Exists<AccountVc>(found->DeprDebAcc) && Exists<AccountVc>(found->DeprCredAcc) ? found : nullptr;
}

// It is dated today, so its text tells the period.
Record<SimulationVc> NewSimulation(const DepreciationTerms &terms) {
  Record<SimulationVc> simulation;
  simulation->SerNr = -1;
  simulation->TransDate = Today();
  simulation->Comment = GetLangText(texts::DepreciationPostings::Depreciation).str() + DateToText(terms.first).str() +
                        ":" + DateToText(terms.last).str();
  return simulation;
}

// All of them or none. 0, or the message that tells why none.
int StoreAll(std::vector<Record<SimulationVc>> &simulations) {
  int error = 0;
  BeginDbUpdate();
  for (auto &simulation : simulations) {
    simulation->SerNr = NextSerialNumber(SimulationVc::number, simulation->TransDate);
    if (simulation->SerNr == -1)
      error = msg::NumberSeriesFull;
    else if (!InsertRecordUnchecked(simulation))
      error = msg::DepreciationNotStored;
    if (error) break;
  }
  if (error)
    for (const auto &simulation : simulations)
      if (simulation) DeleteRecordById(simulation);
  return EndDbUpdate() ? error : msg::DepreciationNotStored;
}

} // namespace

DepreciationPostings PostingsOfDepreciation(const AskedAssets &asked, const DepreciationTerms &terms) {
  DepreciationPostings postings;
  auto &simulations = postings.simulations;
  ForAssets(asked, [&](const AssetVc &asset) {
    const m4val amount = IsHeldIn(asset, terms) ? FiguresOf(asset, terms).depreciation.change : 0;
    if (amount.isZero()) return;
    const AssetClassBlock *assetClass = ClassToPost(asset);
    if (!assetClass) return postings.leftOut.push_back(asset.Code);
    if (simulations.empty() || simulations.back().rows().size() >= mostRows)
      simulations.push_back(NewSimulation(terms));
    const ObjectList objects = CombineObjects({assetClass->Objects, asset.Objects});
    const auto add = [&](std::string_view account, const m4val &sum) {
      AddAmount(*simulations.back(), account, sum, {.objects = objects, .text = GetAccountName(account)});
    };
    add(assetClass->DeprDebAcc, amount);
    add(assetClass->DeprCredAcc, -amount);
  });
  for (auto &simulation : simulations) SumRows(*simulation);
  return postings;
}

void SimulateDepreciation(const RcVc &spec) {
  const auto terms = DepreciationTermsOf(spec);
  if (!terms) return;
  userBreak = false;
  auto [simulations, leftOut] = PostingsOfDepreciation(AssetsAskedIn(spec), *terms);
  if (userBreak) return FailRun(msg::DepreciationNotStored);
  if (const int error = StoreAll(simulations)) return FailRun(error);
  if (leftOut.empty()) return;
  str255 codes;
  for (const Str<20> &code : leftOut) PStrAppendItem(codes, code, 150);
  FailRun(msg::AssetsWithoutAccounts, codes);
}
