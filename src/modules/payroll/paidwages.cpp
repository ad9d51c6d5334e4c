#include "modules/payroll/paidwages.h"

#include "database/records/imports.h"
#include "database/records/records.h"
#include "ledger/records/periods.h"
#include "modules/payroll/pay.h"
#include "registers/PaidWageVc.h"

// SentFlag is 2 if SentVal has the amount that bank files have paid for the slip. Older versions have set it to 1: then
// the slip was paid in full.
constexpr std::int16_t inPart = 2;

m4val PaidByFiles(const PaySlipVc &slip) {
  if (!slip.SentFlag) return 0;
  return slip.SentFlag == inPart ? slip.SentVal : PaidOutSum(slip);
}

void SetPaidByFiles(PaySlipVc &slip, const m4val &paid) {
  slip.SentFlag = inPart;
  slip.SentVal = paid;
}

void RememberPayment(const PaySlipVc &slip) {
  const m4val paid = PaidByFiles(slip);
  if (paid.isZero() || MayDeleteByDate(slip.TransDate)) return;
  const DateRange period = PeriodOf(slip);
  auto wage = Find<PaidWageVc>(slip.PerCode, slip.PayRun, period.first, period.last);
  if (!wage) *wage = {slip.PerCode, slip.PayRun, period.first, period.last};
  wage->PaidVal += paid;
  StoreRecord(wage);
}

void TakeOverPayment(PaySlipVc &slip) {
  if (slip.SentFlag || restoringBackup) return;
  const DateRange period = PeriodOf(slip);
  for (auto &wage : Walk<PaidWageVc>(slip.PerCode, slip.PayRun)) {
    if (wage->PeriodStart > period.last || wage->PeriodEnd < period.first) continue;
    SetPaidByFiles(slip, PaidByFiles(slip) + wage->PaidVal);
    DeleteRecordById(wage);
  }
}

void KeepPayment(PaySlipVc &slip, const PaySlipVc &stored) {
  if (!stored.SentFlag) return;
  SetPaidByFiles(slip, PaidByFiles(stored));
  if (slip.PerCode == stored.PerCode) return;
  // The slip was changed to another employee. The payment stays with the one who has got the money.
  RememberPayment(stored);
  slip.SentFlag = 0;
  slip.SentVal = m4val::blank();
  TakeOverPayment(slip);
}
