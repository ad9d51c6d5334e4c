// What follows when the transaction of some work is typed. Its window only changes what is to be invoiced; the rest is
// for other programs, which may send work that no document has brought.
#include "ledger/money/amounts.h"
#include "modules/projects/work.h"

namespace {

using Work = ProjTransVc;

void TakeItem(Work &work) {
  if (work.SourceNr == -1) TakeOffDocument(work);
  if (IsBought(work)) return TakeMarkup(work);
  TakeKind(work);
  if (!work.ArtCode.empty()) TakePrices(work);
}

m4val WithoutMarkup(const Work &work) { return M4ValMulDivDisc2(work.InvQty, work.Price, {}, work.Discount); }

void WorkOutSum(Work &work) {
  const m4val priced = WithoutMarkup(work);
  work.Sum = priced + M4ValRound(EvalPercentText(priced, work.MarkupText), 2);
}

} // namespace

// Of price, markup and sum the one that is typed holds.
void WorkTyped(ProjTransVc &work, const ProjTransVc &, FieldRef field) {
  if (field == &Work::PRCode || field == &Work::EMCode || field == &Work::ArtCode) TakeItem(work);
  if (field == &Work::Qty) work.InvQty = work.Qty;
  const bool isPrice = field == &Work::UnitCost && IsBought(work) && work.Price.isBlank();
  if (isPrice) work.Price = work.UnitCost;
  if (field == &Work::Sum) {
    const m4val markup = work.Sum - WithoutMarkup(work);
    work.MarkupText = Field2Str(&markup, ftAmount).view();
  } else if (isPrice || !(field == &Work::UnitCost)) {
    WorkOutSum(work);
  }
  work.Margin = MarginOf(work);
}
