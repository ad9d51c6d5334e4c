// Pay slips.
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "modules/payroll/tables.h"
#include "registers/PaySlipVc.h"

namespace {

void BeginPaySlip(PaySlipVc &slip) {
  slip.RegDate = Today();
  slip.TransDate = NextTransactionDate();
  TakeNumberAway(slip);
}

void CopyPaySlip(PaySlipVc &slip) {
  slip.IndexDone = slip.PostDone = slip.Status = 0;
  TakeNumberAway(slip);
}

void KeepPaySlip(const PaySlipVc &stored, PaySlipVc &slip) {
  Keep(stored, slip, &PaySlipVc::IndexDone, &PaySlipVc::PostDone);
}

} // namespace

std::span<const RegisterRules> PaySlipRules() {
  static const RegisterRules rules[] = {
      Rules<PaySlipVc>{.keep = KeepPaySlip, .defaults = BeginPaySlip, .resetDuplicate = CopyPaySlip},
  };
  return rules;
}
