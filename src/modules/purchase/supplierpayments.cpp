// Payments to suppliers.
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/purchase/door.h"
#include "registers/SuppPayVc.h"

#include <algorithm>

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

// What was paid is needed as long as the invoice is there, or the money is on account.
bool MayDeleteSupplierPayment(const SuppPayVc &payment, bool show) {
  if (!payment.ApprovedFlag && !payment.OKFlag) return true;
  const auto isNeeded = [](const SuppPayVc::Row &row) {
    return !row.Excluded && (row.InvSerNr == -1 || Exists<PurchInvVc>(row.InvSerNr));
  };
  return MayDeleteUnless(!MayDeleteByDate(payment.TransDate) || std::ranges::any_of(RowsOf(payment), isNeeded), show);
}

} // namespace

std::span<const RegisterRules> SupplierPaymentRules() {
  static const RegisterRules rules[] = {
      Rules<SuppPayVc>{
          .keep = KeepSupplierPayment,
          .mayDelete = MayDeleteSupplierPayment,
          .defaults = BeginSupplierPayment,
          .resetDuplicate = BeginWithoutHistory,
      },
  };
  return rules;
}
