/*
 * Adds the payroll reports to the list of reports, each with its number, its printing function and
 * the phrases of its page head. Reports 101 and 104 both run PaySlips() and therefore share their
 * page head and ProposePayDay.
 */
#include "reports/payroll/door.h"

#include "modules/payroll/payday.h"
#include "output/phrases.h"
#include "texts/PaySlips.h"

using namespace phrases;

void JoinPayrollReports() {
  const PageHead ofPaySlips = {Labelled(0, &Asked::sStartDate), Labelled(Selections::Department, &Asked::SelText2)};
  // The lambdas fix the second argument of PaySlips(), since a body is called with the
  // specification alone.
  static const Run runs[] = {
      {.number = 100,
       .body = PaySlipSummary,
       .head = {InPeriod(), Plain(&Asked::SelText1), Labelled(Selections::Department, &Asked::SelText2)}},
      {.number = 101, .body = [](RcVc &spec) { PaySlips(spec, false); }, .head = ofPaySlips, .propose = ProposePayDay},
      {.number = 102, .body = EmployeesByDepartment, .head = ToldBelow()},
      {.number = 103,
       .body = PaySlipPreview,
       .head = {Labelled(texts::PaySlips::Employee, &Asked::SelText1, " "),
                Labelled(Selections::PayRun, &Asked::SelText3), Labelled(Selections::Department, &Asked::SelText2)}},
      {.number = 104, .body = [](RcVc &spec) { PaySlips(spec, true); }, .head = ofPaySlips, .propose = ProposePayDay},
  };
  reports.add(runs);
}
