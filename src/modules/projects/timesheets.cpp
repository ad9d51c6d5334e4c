// Time sheets.
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/projects/door.h"
#include "registers/TimeSheetVc.h"

namespace {

void BeginTimeSheet(TimeSheetVc &sheet) {
  sheet.TransDate = Today();
  sheet.OKFlag = sheet.Status = 0;
  TakeNumberAway(sheet);
}

// What was corrected after the approval belongs to the original.
void CopyTimeSheet(TimeSheetVc &sheet) {
  BeginTimeSheet(sheet);
  for (int row = static_cast<int>(RowsOf(sheet).size()); row-- > 0;)
    if (const auto &old = RowsOf(sheet)[row]; old.RowKind != 1 || old.RemoveFlag) RemoveRow(sheet, row);
}

} // namespace

std::span<const RegisterRules> TimeSheetRules() {
  static const RegisterRules rules[] = {
      Rules<TimeSheetVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginTimeSheet,
          .resetDuplicate = CopyTimeSheet,
      },
  };
  return rules;
}
