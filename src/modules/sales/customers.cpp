// Customers, and what is kept with them: activities, discounts, what their status shows.
#include "blocks/LastNumbersBlock.h"
#include "core/services.h"
#include "database/records/session.h"
#include "ledger/newrecords.h"
#include "modules/sales/tables.h"
#include "registers/ActivityVc.h"
#include "registers/CustVc.h"
#include "registers/QtyLevelVc.h"
#include "registers/UserReportVc.h"

namespace {

// Codes count on from the last customer stored; when that leads to one that exists, from the last of all.
Str<20> NextCustomerCode() {
  Str<20> &last = RememberedSettings<LastNumbersBlock>().LastCustCode;
  Str<20> code(IncrementCodeNumber(last));
  if (Record<CustVc> highest;
      Exists<CustVc>(code) && ReadNthRecordFromEnd(CustVc::number, {}, 1, highest.buffer(), &highest.id, true))
    code = IncrementCodeNumber(highest->Code);
  return last = code;
}

void BeginCustomer(CustVc &customer) {
  customer.Code = NextCustomerCode();
  customer.InterestFlag = customer.RemindFlag = 1;
  customer.CreditLimit = m4val::blank();
}

void BeginActivity(ActivityVc &activity) {
  const auto [hour, minute] = M4GetTime();
  activity.EMCode = CurrentSession().user;
  activity.TransDate = Today();
  activity.StartTime = std::to_string(hour) + ":" + PStrPadLeft(std::to_string(minute), '0', 2).str();
}

ActionResult MarkDone(ActivityVc &activity, Recid) {
  return std::exchange(activity.Done, 1) ? ActionResult::done : ActionResult::changed;
}

void BeginUserReport(UserReportVc &report) {
  BlankAmounts(report);
  report.UserCode = CurrentSession().user;
}

} // namespace

std::span<const RegisterRules> CustomerRules() {
  static const RegisterRules rules[] = {
      Rules<CustVc>{
          .afterInsert = [](CustVc &customer,
                            Recid) { RememberedSettings<LastNumbersBlock>().LastCustCode = customer.Code; },
          .defaults = BeginCustomer,
          .resetDuplicate = [](CustVc &customer) { customer.Code = NextCustomerCode(); },
          .hasKey = [](const CustVc &customer,
                       std::string_view key) { return !customer.Closed || !key.starts_with("Act"); },
      },
      Rules<ActivityVc>{.defaults = BeginActivity},
      Rules<QtyLevelVc>{.defaults = BlankAmounts},
      Rules<UserReportVc>{
          .defaults = BeginUserReport,
          .resetDuplicate = [](UserReportVc &report) { report.UserCode = CurrentSession().user; },
      },
  };
  return rules;
}

std::span<const RecordAction> CustomerActions() {
  static const RecordAction actions[] = {Action<ActivityVc>{.number = RecordActions::finishActivity, .run = MarkDone}};
  return actions;
}
