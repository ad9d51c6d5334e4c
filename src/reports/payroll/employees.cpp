// Report 102: who works in each department.
#include "registers/DepartmentVc.h"
#include "registers/PersonVc.h"
#include "reports/asked.h"
#include "reports/links.h"
#include "reports/payroll/door.h"
#include "reports/table.h"
#include "texts/EmployeesByDepartment.h"

// Because the walk is by `DepCode`, persons of one department follow each other, so the group key
// stays the same until the department is finished.
void EmployeesByDepartment(const RcVc &spec) {
  using namespace texts::EmployeesByDepartment;
  const auto &department = spec.SelText2;

  Report report(Title);
  Table table(report, {col::Text(Code, 0), col::Name(Name, 90, 225), col::Name(Details, 230, 355),
                       col::Name(FurtherDetails, 360, 480)});
  table.headings();
  for (auto &person : Walk(PersonVc::By::DepCode).breakable()) {
    // This test stands before `group`, so a department of which no person was asked for gets no
    // heading.
    if (!IsAsked(person->DepCode, department)) continue;
    table.group({.key = person->DepCode, .name = Find<DepartmentVc>(person->DepCode)->Name, .summed = false});
    table.line({{person->PerCode, LinkOf(person)}, person->PerName, person->Text1, person->Text2});
  }
  table.total();
}
