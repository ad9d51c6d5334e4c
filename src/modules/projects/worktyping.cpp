// What follows when the transaction of some work is typed. Its window only changes what is to be invoiced; the rest is
// for other programs, which may send work that no document has brought.
#include "ledger/money/amounts.h"
#include "modules/projects/work.h"

namespace {

using Work = ProjTransVc;

// All that the project, the item and the person tell. What the work is sold for and costs may be known already.
void TakeProject(Work &work) {
  if (work.SourceNr == -1 && work.SourceRow >= 0) TakeOffDocument(work);
  if (IsBought(work)) {
    TakeMarkup(work);
    if (work.Price.isBlank()) work.Price = work.UnitCost;
  } else {
    TakeKind(work);
    TakePrices(work);
  }
}

m4val WithoutMarkup(const Work &work) { return M4ValMulDivDisc2(work.InvQty, work.Price, {}, work.Discount); }

void WorkOutSum(Work &work) {
  const m4val priced = WithoutMarkup(work);
  work.Sum = priced + M4ValRound(EvalPercentText(priced, work.MarkupText), 2);
}

void WorkOutMarkup(Work &work) {
  const m4val markup = work.Sum - WithoutMarkup(work);
  work.MarkupText = Field2Str(&markup, ftAmount).view();
}

} // namespace

// Of price, markup and sum the one that is typed holds.
void WorkTyped(ProjTransVc &work, const ProjTransVc &, FieldRef field) {
  if (field == &Work::Qty) work.InvQty = work.Qty;
  if (field == &Work::PRCode) TakeProject(work);
  if (field == &Work::Sum)
    WorkOutMarkup(work);
  else if (!(field == &Work::UnitCost))
    WorkOutSum(work);
  work.Margin = MarginOf(work);
}
