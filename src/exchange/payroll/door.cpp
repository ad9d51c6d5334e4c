// Export 161: account, amount and name for each slip of a pay day that pays something out.
#include "exchange/payroll/door.h"

#include "database/records/records.h"
#include "exchange/text/fieldlines.h"
#include "modules/payroll/pay.h"
#include "output/runs.h"
#include "reports/asked.h"

static void ExportPaySlips(const RcVc &spec) {
  const std::string_view department = spec.SelText2, run = spec.SelText3;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, spec.sStartDate).breakable()) {
    if (!IsAsked(slip->DepCode, department) || PaidOutAmounts(*slip).empty()) continue;
    const auto person = Find<PersonVc>(slip->PerCode);
    if (person && (run.empty() || PStrCompare(person->PayRun, run) == 0))
      WriteLine({person->PayAccount, PaidOutSum(*slip), person->PerName});
  }
}

void JoinPayrollFiles() {
  static const Run runs[] = {
      {.number = 161, .body = ExportPaySlips, .propose = [](RcVc &spec) { spec.sStartDate = Today(); }}};
  exports.add(runs);
}
