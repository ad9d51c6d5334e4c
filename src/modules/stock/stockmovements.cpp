// Goods that move from one location to another, and goods taken out against an account.
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/stock/door.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"

namespace {

void BeginStockMovement(StockMovVc &movement) {
  movement.RegDate = movement.TransDate = Today();
  TakeNumberAway(movement);
}

void BeginStockIssue(StockOutVc &issue) {
  issue.TransDate = Today();
  TakeNumberAway(issue);
}

} // namespace

std::span<const RegisterRules> StockMovementRules() {
  static const RegisterRules rules[] = {
      Rules<StockMovVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved<StockMovVc, msg::ApprovedOrOfOrder>,
          .defaults = BeginStockMovement,
          .resetDuplicate = CopyUnapproved,
      },
      Rules<StockOutVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginStockIssue,
          .resetDuplicate = CopyUnapproved,
      },
  };
  return rules;
}
