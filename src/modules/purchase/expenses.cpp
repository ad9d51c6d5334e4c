// What persons laid out for the company, and its payments to them.
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/purchase/door.h"
#include "registers/ExpenseVc.h"
#include "registers/PersPayVc.h"

namespace {

void BeginExpense(ExpenseVc &expense) {
  BlankAmounts(expense);
  expense.TransDate = Today();
  TakeNumberAway(expense);
}
void CopyExpense(ExpenseVc &expense) {
  expense.OKFlag = expense.HistoryDone = 0;
  TakeNumberAway(expense);
}

void BeginWithoutHistory(PersPayVc &payment) {
  payment.EntryDate = Today();
  payment.ApprovedFlag = payment.SentFlag = payment.OKFlag = payment.HistoryDone = 0;
  TakeNumberAway(payment);
}
void BeginPersonPayment(PersPayVc &payment) {
  BlankAmounts(payment);
  payment.RegDate = Today();
  BeginWithoutHistory(payment);
}

} // namespace

std::span<const RegisterRules> ExpenseRules() {
  static const RegisterRules rules[] = {
      Rules<ExpenseVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginExpense,
          .resetDuplicate = CopyExpense,
          .prepareImport = [](ExpenseVc &expense) { expense.HistoryDone = 0; },
      },
      Rules<PersPayVc>{
          .keep = [](const PersPayVc &stored,
                     PersPayVc &payment) { KeepSet(stored, payment, &PersPayVc::ApprovedFlag, &PersPayVc::OKFlag); },
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginPersonPayment,
          .resetDuplicate = BeginWithoutHistory,
          .prepareImport = [](PersPayVc &payment) { payment.HistoryDone = 0; },
      },
  };
  return rules;
}
