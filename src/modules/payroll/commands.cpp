// Menu items of the payroll windows, and fields in them that are filled in when the user types another field.
#include "classes/maintenances.h"
#include "classes/payroll.h"
#include "modules/payroll/door.h"
#include "modules/payroll/pay.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"
#include "windows/records/fields.h"

using namespace command;

namespace {

void ShowPayOfEmployee(Window window) {
  RcVc spec = ReportOn(103, Shown<PersonVc>(window).PerCode);
  spec.Media = Medium::window;
  StartReport(spec);
}

// Shows the pay period that belongs to the pay day and the pay run, or the period that the user has typed.
void ShowPayPeriod(Window window, const RcVc &spec, std::string_view typed) {
  PayPeriodBlock period = PayPeriodFor(spec.SelText3, spec.sStartDate);
  SetField(window, &RcVc::SelText7, GetPeriodDates(typed, period.StartDate, period.EndDate).view());
}
void PayRunTyped(Window window, const RcVc &spec, FieldRef field, bool changed) {
  if (changed && (field == &RcVc::sStartDate || field == &RcVc::SelText3)) ShowPayPeriod(window, spec, {});
  if (changed && field == &RcVc::SelText7) ShowPayPeriod(window, spec, spec.SelText7);
}

} // namespace

std::span<const WindowRules> PayrollWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<RcVc>{
          .windowClass = JobPaySlipsClass,
          .fieldStored = PayRunTyped,
          .initSpecification = [](Window window, RcVc &spec) { ShowPayPeriod(window, spec, {}); },
      },
  };
  return rules;
}

std::span<const ClassCommand> PayrollCommands() {
  static const ClassCommand commands[] = {
      {EmployeeClass, 1, ShowPayOfEmployee},
  };
  return commands;
}
