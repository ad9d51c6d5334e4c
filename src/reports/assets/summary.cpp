// Report 169, for the notes to the annual accounts: the acquisition values and the depreciation of assets, also of
// assets disposed of. An asset can have two depreciation models, and the report has the figures of both.
#include "definitions/language.h"
#include "modules/assets/depreciation.h"
#include "reports/asked.h"
#include "reports/assets/door.h"
#include "reports/table.h"
#include "texts/AssetSummary.h"

using namespace texts::AssetSummary;

namespace {

// Sums of acquisition values, or of the latest valuation of an asset if it has one. An asset disposed of is subtracted
// with the same value, not with its selling price.
struct Acquisitions {
  // The sums start blank, and add() skips a zero start value and an unchanged value. So `before`
  // and `within` stay blank, rather than 0, if no asset contributes to them.
  m4val before = m4val::blank(), within = m4val::blank(), disposedOf = m4val::blank();

  void add(const AssetVc &asset, const DepreciationTerms &terms) {
    // An asset worth 1000 on the day before the period and 1200 on its last day adds 1000 to
    // `before` and 200 to `within`. If it is disposed of by then, it also adds 1200 to
    // `disposedOf`, and atEnd() counts it as 1000 + 200 - 1200 = 0.
    const m4val start = ValueOn(asset, terms.dayBefore()), end = ValueOn(asset, terms.last);
    if (!start.isZero()) before += start;
    if (start != end) within += end - start;
    if (IsDisposedOfBy(asset, terms.last)) disposedOf += end;
  }
  m4val atEnd() const { return before + within - disposedOf; }
};

// The depreciation of the selected assets by one model, with the same three parts as Acquisitions.
// Both leave out assets disposed of in their closing sum, which is why one can be subtracted from
// the other to get a book value.
struct WrittenOff {
  m4val before, within;
  m4val disposedOf; // accumulated depreciation of the assets disposed of

  void add(const AssetVc &asset, const DepreciationTerms &terms) {
    const StartAndChange depreciation = FiguresOf(asset, terms).depreciation;
    before += depreciation.start;
    within += depreciation.change;
    if (IsDisposedOfBy(asset, terms.last)) disposedOf += depreciation.end();
  }
  m4val accumulated() const { return before + within - disposedOf; }
};

void PrintAcquisitions(Report &report, const Acquisitions &selected, const Acquisitions &others) {
  Table table(report, {col::Text(0, 0), col::Figure(Selected, 280), col::Figure(Others, 380), col::Figure(Total, 480)});
  // Others and selected assets are added here for the last column, so the total covers all assets
  // that are held in the period.
  const auto print = [&](int label, const m4val &ofSelected, const m4val &ofOthers) {
    table.line({GetLangText(label), ofSelected, ofOthers, ofSelected + ofOthers});
  };
  table.headings();
  print(AcquiredBeforeThePeriod, selected.before, others.before);
  print(AcquiredInThePeriod, selected.within, others.within);
  print(DisposedPeriod, selected.disposedOf, others.disposedOf);
  print(AcquisitionValueAtEnd, selected.atEnd(), others.atEnd());
}

// Prints a block of labelled amounts after a gap. A title of 0 leaves out the title line, and then
// `ofWhat` is not used.
void PrintBlock(Report &report, int title, std::string_view ofWhat,
                std::initializer_list<std::pair<int, m4val>> lines) {
  report.line(10);
  // Reserves a line for each amount and two more for the title and the rule: a block with four
  // amounts asks for six. The gap is printed before this, so it is not counted.
  report.keepTogether(static_cast<int>(lines.size()) + 2);
  if (title) report.line().label(0, title).at(280, ofWhat);
  report.rule();
  for (const auto &[label, amount] : lines) report.line().label(0, label).right(480, amount);
}

} // namespace

void AssetSummary(const RcVc &spec) {
  const auto terms = DepreciationTermsOf(spec);
  if (!terms) return;
  const str255 code = UpcasePStr(spec.SelText1), assetClass = UpcasePStr(spec.SelText3);

  Report report(Title);
  Acquisitions selected, others;
  WrittenOff models[2];
  // Goes through all assets rather than the selected ones, because those outside the selection are
  // needed for the column of the others.
  ForAssets({}, [&](const AssetVc &asset) {
    if (!IsHeldIn(asset, *terms)) return;
    // An asset must match both the code and the class to count as selected. The return ends the
    // work on this asset only, and it keeps the others out of the depreciation models, which cover
    // selected assets alone.
    if (!IsAsked(asset.Code, code) || !IsAsked(asset.ATClass, assetClass)) return others.add(asset, *terms);
    selected.add(asset, *terms);
    // The model in the user's terms is replaced by each of the two in turn, so the report has both
    // whatever was chosen.
    for (const bool second : {false, true}) models[second].add(asset, {terms->first, terms->last, second});
  });
  PrintAcquisitions(report, selected, others);

  // Names what the blocks are about. If both a class and an asset are selected, the class is
  // shown.
  const std::string ofWhat = !assetClass.empty() ? assetClass.str()
                             : !code.empty()     ? Find<AssetVc>(code)->Name.str()
                                                 : GetLangText(AllAssets).str();
  const auto &[first, second] = models;
  const std::pair<int, const WrittenOff &> titled[] = {{DepreciationModel1, first}, {DepreciationModel2, second}};
  for (const auto &[title, model] : titled)
    PrintBlock(report, title, ofWhat,
               {{DepreciationBeforeThePeriod, model.before},
                {DepreciationInThePeriod, model.within},
                {DepreciationAssetsDisposed, model.disposedOf},
                {AccumulatedDepreciation, model.accumulated()}});
  // Positive if model 1 has written off more than model 2: 400 and 250 give 150. It need not equal
  // the two lines above it in the block, because accumulated() also subtracts the assets disposed
  // of, and the models can differ in those too.
  const m4val difference = first.accumulated() - second.accumulated();
  PrintBlock(report, 0, {},
             {{DifferenceBeforeThePeriod, first.before - second.before},
              {DifferenceInThePeriod, first.within - second.within},
              {AccumulatedDifference, difference}});
  // The value at the end is the same for both models, so their book values differ only by
  // depreciation. With 1000 at the end and 400 and 250 written off, they are 600 and 750, and the
  // difference printed below them is again 150.
  for (const auto &[title, model] : titled)
    PrintBlock(report, title, ofWhat,
               {{AcquisitionValueAtEnd, selected.atEnd()},
                {AccumulatedDepreciation, model.accumulated()},
                {BookValue, selected.atEnd() - model.accumulated()}});
  PrintBlock(report, 0, {}, {{AccumulatedDifference, difference}});
}
