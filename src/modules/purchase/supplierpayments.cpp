// Payments to suppliers.
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "modules/purchase/tables.h"
#include "registers/SuppPayVc.h"

namespace {

void BeginWithoutHistory(SuppPayVc &payment) {
  payment.EntryDate = Today();
  payment.ApprovedFlag = payment.SentFlag = payment.OKFlag = payment.HistoryDone = 0;
  TakeNumberAway(payment);
}

void BeginSupplierPayment(SuppPayVc &payment) {
  BlankAmounts(payment);
  payment.RegDate = Today();
  BeginWithoutHistory(payment);
}

void KeepSupplierPayment(const SuppPayVc &stored, SuppPayVc &payment) {
  Keep(stored, payment, &SuppPayVc::HistoryDone);
  KeepSet(stored, payment, &SuppPayVc::ApprovedFlag, &SuppPayVc::OKFlag);
}

} // namespace

std::span<const RegisterRules> SupplierPaymentRules() {
  static const RegisterRules rules[] = {
      Rules<SuppPayVc>{
          .keep = KeepSupplierPayment,
          .defaults = BeginSupplierPayment,
          .resetDuplicate = BeginWithoutHistory,
      },
  };
  return rules;
}
