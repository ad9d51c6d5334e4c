// Report 69: the list of projects. The detailed layout also has their descriptions and budgets.
#include "modules/projects/sums.h"
#include "reports/links.h"
#include "reports/projects/askedprojects.h"
#include "reports/projects/door.h"
#include "reports/table.h"
#include "texts/ProjectReports.h"
#include "texts/Projects.h"
#include "texts/WorkToInvoice.h"

using namespace texts::Projects;

// Empty description lines are skipped, but the remark and the budget have their lines in any case.
static void PrintDetails(Report &report, const ProjectVc &project) {
  // The label goes to the first line that is printed, and `exchange` then sets it to 0. If
  // `InvLine1` is empty, it stands beside `InvLine2`.
  int label = texts::WorkToInvoice::Description;
  for (const std::string_view line : {project.InvLine1.view(), project.InvLine2.view(), project.InvLine3.view()})
    if (!line.empty()) report.line().at(60, label ? GetLangText(std::exchange(label, 0)) : "").at(130, line);
  report.line().label(60, Remark).at(130, project.InvRemark);
  report.line().label(60, Budget).at(130, ProjectBudgetTotal(project.Code));
  report.rule();
}

void ProjectList(const RcVc &spec) {
  using enum ProjectOrder;
  // The places in this array are the values of `Opt2` and must match the phrases for report 69 in
  // door.cpp: 0 is by project, 3 by customer name.
  constexpr ProjectOrder orders[] = {byCode, byCustomer, byName, byCustomerName};
  const bool detailed = spec.RepVariant == 0;
  AskedProjects asked = ProjectsOf(spec);
  // Replaces the order that `ProjectsOf` took from `Opt9`, which this report does not use. The
  // clamp keeps the index inside the array: 7 becomes 3, and -1 becomes 0.
  asked.order = orders[std::clamp<int>(spec.Opt2, 0, std::size(orders) - 1)];

  Report report(Title);
  Table table(report, {col::Text(Project, 0), col::Name(0, 60, 175), col::Text(Leader, 180),
                       col::Text(texts::ProjectReports::Customer, 220), col::Name(0, 270, 370), col::Figure(Start, 425),
                       col::Figure(End, 480)});
  table.headings();
  ForProjects(asked, [&](Record<ProjectVc> &project) {
    // Seven is the line of the project, up to three description lines, the remark, the budget and
    // the rule.
    if (detailed) report.keepTogether(7);
    table.line({{project->Code, LinkOf(project)},
                project->Name,
                project->PRLeader,
                {project->CustCode, links::customer},
                project->CustName,
                project->StartDate,
                project->EndDate});
    if (detailed) PrintDetails(report, *project);
  });
  if (!detailed) table.total();
}
