// Export 161: account, amount and name for each slip of a pay day that pays something out.
#include "exchange/payroll/door.h"

#include "database/records/records.h"
#include "exchange/text/fieldlines.h"
#include "messages/Payroll.h"
#include "modules/payroll/pay.h"
#include "modules/payroll/payday.h"
#include "output/runs.h"
#include "reports/asked.h"

// A pay run has the slips that were made for it, and the ordinary ones of those whose own run it is. Nobody knows that of
// people who were deleted: they are asked for in each.
static bool IsAskedFor(const PaySlipVc &slip, const Record<PersonVc> &person, std::string_view run) {
  if (run.empty() || IsOfPayRun(slip, *person, run)) return true;
  return slip.PayRun.empty() && (!person || PStrCompare(person->PayRun, run) == 0);
}

static void ExportPaySlips(const RcVc &spec) {
  str255 leftOut;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, spec.sStartDate).breakable()) {
    if (!IsAsked(slip->DepCode, spec.SelText2) || PaidOutAmounts(*slip).empty()) continue;
    const auto person = Find<PersonVc>(slip->PerCode);
    if (!IsAskedFor(*slip, person, spec.SelText3)) continue;
    const m4val pay = PaidOutSum(*slip);
    if (person && !person->PayAccount.empty() && !pay.isNegative())
      WriteLine({person->PayAccount, pay, person->PerName});
    else
      PStrAppendItem(leftOut, slip->PerCode.str() + " " + slip->Comment.str(), 150);
  }
  if (!leftOut.empty()) FailRun(msg::NotInWageFile, leftOut);
}

void JoinPayrollFiles() {
  static const Run runs[] = {{.number = 161, .body = ExportPaySlips, .propose = ProposePayDay}};
  exports.add(runs);
}
