// Changing what is to be invoiced for work on a project. Of price, markup and sum the one that is typed holds.
#include "classes/projects.h"
#include "ledger/money/amounts.h"
#include "modules/projects/door.h"
#include "registers/ProjTransVc.h"
#include "windows/records/fields.h"

static void FieldStored(Window window, ProjTransVc &work, FieldRef field, bool changed) {
  using Work = ProjTransVc;
  if (!changed) return;
  const m4val priced = M4ValMulDivDisc2(work.InvQty, work.Price, {}, work.Discount);
  if (field == &Work::InvQty || field == &Work::Price || field == &Work::Discount || field == &Work::MarkupText) {
    work.Sum = priced + EvalPercentText(priced, work.MarkupText);
  } else if (field == &Work::Sum) {
    const m4val markup = work.Sum - priced;
    work.MarkupText = Field2Str(&markup, ftAmount).view();
  } else if (field != &Work::UnitCost) {
    return;
  }
  work.Margin = work.Sum - work.UnitCost * work.Qty;
  InvalidateWindowRecord(window);
}

std::span<const WindowRules> ProjectWorkWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ProjTransVc>{.windowClass = ProjTransClass, .fieldStored = FieldStored},
  };
  return rules;
}
