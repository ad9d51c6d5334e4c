// Money that comes into the cash desk and goes out of it.
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/cashregister/door.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"

namespace {

template <class T> void BeginToday(T &record) {
  record.TransDate = Today();
  TakeNumberAway(record);
}

} // namespace

std::span<const RegisterRules> CashRules() {
  static const RegisterRules rules[] = {
      Rules<CashInVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginToday,
          .resetDuplicate = CopyUnapproved,
      },
      Rules<CashOutVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginToday,
          .resetDuplicate = CopyUnapproved,
      },
  };
  return rules;
}
