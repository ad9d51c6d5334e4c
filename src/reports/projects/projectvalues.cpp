// Report 117: the value and the margin of the work on each open project, without regard to its budget.
#include "texts/ProjectValues.h"
#include "modules/projects/prices.h"
#include "modules/projects/work.h"
#include "registers/ProjectVc.h"
#include "reports/links.h"
#include "reports/projects/door.h"
#include "reports/table.h"
#include "reports/walks.h"

using namespace texts::ProjectValues;

void ProjectValues(const RcVc &spec) {
  const bool withInvoiced = spec.Opt1, withNotInvoiced = spec.Opt2;
  // Closed projects are left out whatever the user selected. The order depends on the options: by
  // customer if invoiced work is included, otherwise by code.
  const AskedProjects asked = {.codes = spec.SelText1,
                               .customers = spec.SelText3,
                               .projectClass = spec.SelCode1,
                               .closed = false,
                               .order = withInvoiced ? ProjectOrder::byCustomer : ProjectOrder::byCode};

  Report report(Title);
  Table table(report, {col::Text(Project, 0), col::Name(0, 70, 180), col::Sum(Time, 240), col::Sum(Other, 320),
                       col::Sum(Total, 400), col::Sum(Margin, 480)});
  table.headings();
  ForProjects(asked, [&](Record<ProjectVc> &project) {
    const NetPrices net(*project);
    // All four start blank and not at zero, so a project without matching work is listed with
    // empty figures.
    m4val time = m4val::blank(), other = time, both = time, margin = time;
    for (auto &work : Walk<ProjTransVc>(project->Code).breakable()) {
      // Each row of work needs the option for its own state. With both options off, all projects
      // have blank figures.
      if (!(IsInvoiced(*work) ? withInvoiced : withNotInvoiced)) continue;
      const m4val value = net.of(*work);
      (IsHours(*work) ? time : other) += value;
      // Hours worth 200 that cost 120 and a purchase worth 50 that cost 40 give 200 for time, 50
      // for other work, 250 in total and a margin of 90.
      both += value;
      margin += value - CostOf(*work);
    }
    table.line({{project->Code, LinkOf(project)}, project->Name, time, other, both, margin});
  });
  table.total();
}
