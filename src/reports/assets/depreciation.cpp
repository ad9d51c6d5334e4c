// Report 99: the depreciation of each asset in a period. Report 109: the ledger rows with which it would be posted.
#include "modules/assets/depreciation.h"
#include "ledger/money/lookups.h"
#include "messages/Assets.h"
#include "reports/assets/door.h"
#include "reports/links.h"
#include "reports/table.h"
#include "texts/AssetDepreciation.h"
#include "texts/DepreciationPostings.h"
#include "texts/ReportWords.h"

// Prints value, depreciation and book value on a line each, with start, change and end in the
// columns that AssetDepreciation sets up, and closes with a rule. The same function prints single
// assets and the total, so the two cannot differ in layout.
static void PrintFigures(Report &report, const AssetFigures &figures) {
  using namespace texts::AssetDepreciation;
  const auto print = [&](int label, const StartAndChange &amounts) {
    report.line().labelRight(180, label).right(280, amounts.start).right(380, amounts.change).right(480, amounts.end());
  };
  print(Value, figures.value);
  print(Depreciation, figures.depreciation);
  print(BookValue, figures.bookValue());
  report.rule();
}

void AssetDepreciation(const RcVc &spec) {
  using namespace texts::AssetDepreciation;
  const auto terms = DepreciationTermsOf(spec);
  // Without terms the function returns before a Report exists, so not even a title is printed.
  if (!terms) return;

  Report report(Title);
  Table table(report, {col::Text(Asset, 0), col::Text(Name, 100), col::Figure(AtStart, 280), col::Figure(Change, 380),
                       col::Figure(AtEnd, 480)});
  table.headings();
  AssetFigures total;
  ForAssets(AssetsAskedIn(spec), [&](const AssetVc &asset) {
    // An asset that is not held in the period gets no lines and is not part of the total either.
    if (!IsHeldIn(asset, *terms)) return;
    const AssetFigures figures = FiguresOf(asset, *terms);
    total += figures;
    report.keepTogether(10); // keeps the last asset on one page with the total
    report.line().at(0, asset.Code, LinkOf(asset)).at(100, asset.Name);
    PrintFigures(report, figures);
  });
  report.line().label(0, texts::ReportWords::Total);
  PrintFigures(report, total);
}

// Prints a label and below it the code and name of each asset, or nothing if the list is empty.
// Each code must be that of an existing asset, because the name is read from its record here.
static void PrintLeftOut(Report &report, int why, const std::vector<Str<20>> &assets) {
  if (assets.empty()) return;
  report.line();
  report.line().label(0, why);
  for (const Str<20> &code : assets) report.line().at(0, code).at(100, Find<AssetVc>(code)->Name);
}

void DepreciationJournal(const RcVc &spec) {
  using namespace texts::DepreciationPostings;
  const auto terms = DepreciationTermsOf(spec);
  if (!terms) return;

  Report report(Title);
  Table table(report, {col::Text(Account, 0), col::Name(Objects, 60, 155), col::Name(Text, 160, 320),
                       col::Sum(Debit, 380), col::Sum(Credit, 480)});
  table.headings();
  // Besides the simulations, the result has two lists of assets, which are named below the total
  // so that the user sees what the sums do not cover.
  const DepreciationPostings postings = PostingsOfDepreciation(AssetsAskedIn(spec), *terms);
  for (const auto &simulation : postings.simulations) {
    // Keeps the line with date and comment on the same page as the first rows below it.
    report.keepTogether(5);
    report.line().at(0, simulation->TransDate).at(160, simulation->Comment);
    for (const SimulationVc::Row &row : simulation.rows())
      table.line(
          {{row.Account, {Link::generalLedger}}, row.Objects, GetAccountName(row.Account), row.Debit, row.Credit});
    // With a single simulation, a subtotal would only repeat the total that follows.
    if (postings.simulations.size() > 1) table.subtotal();
  }
  table.total();
  PrintLeftOut(report, msg::AssetsWithoutAccounts, postings.withoutAccounts);
  PrintLeftOut(report, Forgotten, postings.forgotten);
}
