// What Print and the items of their own menus do in the windows of the payroll.
#include "classes/payroll.h"
#include "modules/payroll/door.h"
#include "registers/PersonVc.h"
#include "windows/jobs/jobs.h"

using namespace command;

namespace {

void ShowPayOfEmployee(Window window) {
  RcVc spec = ReportOn(103, Shown<PersonVc>(window).PerCode);
  spec.Media = Medium::window;
  StartReport(spec);
}

} // namespace

std::span<const ClassCommand> PayrollCommands() {
  static const ClassCommand commands[] = {
      {EmployeeClass, 1, ShowPayOfEmployee},
  };
  return commands;
}
