// Report 172: the value and the margin of projects, by kind of work. Report 171: the single entries behind one of these
// figures.
#include "texts/ProjectMargins.h"
#include "modules/projects/sums.h"
#include "registers/ProjBudgetVc.h"
#include "reports/links.h"
#include "reports/projects/askedprojects.h"
#include "reports/projects/door.h"
#include "reports/table.h"
#include "texts/ProjectMarginsOneProject.h"
#include "texts/ProjectReports.h"
#include "texts/WorkToInvoice.h"

#include <map>

using namespace texts::ProjectMargins;
using texts::ProjectMarginsOneProject::Title;
namespace shared = texts::ProjectReports;

namespace {

// The order of these rows is the order in which report 172 prints the kinds. `PrintByKind` adds up
// the kinds listed here, but `PrintEachProject` those in `workKinds`, so both lists must hold the
// same kinds for the two layouts to reach the same totals.
constexpr struct {
  WorkKind kind;
  int label;
  // Used together with the id of the project, not with that of a single entry.
  Link::Kind link;
} kinds[] = {
    {WorkKind::hours, Time, Link::projectTime},
    {WorkKind::purchases, PurchasesAndExpenses, Link::projectPurchases},
    {WorkKind::otherTimeRows, OtherWork, Link::projectOtherWork},
    {WorkKind::orders, shared::SalesOrder, Link::projectOrders},
};

// The margin in percent of the value. The last three columns of the table must be Value, Margin and this one.
col::Column MarginInPercent() {
  // Counting from the end lets tables with different first columns share this one. A value of 400
  // with a margin of 100 gives 25.0.
  return col::Worked(
      MarginPercent, 480, [](col::Figures of) { return PercentOf(of.end()[-2], of.end()[-3]); }, ftDec1);
}

Table MarginTable(Report &report, int heading) {
  return {
      report,
      {col::Text(heading, 0), col::Name(0, 70, 250), col::Sum(Value, 330), col::Sum(Margin, 420), MarginInPercent()}};
}

// The percentage is worked out from the other columns, so the empty value in the last cell is
// there just to carry the link.
void PrintKind(Table &table, int label, const ValueAndCost &sums, Link link = {}) {
  table.line({{}, {GetLangText(label), link}, {sums.value, link}, {sums.margin(), link}, {m4val(), link}});
}

// Prints the kinds of work below each project and adds them up in `all` on the way, so the summary
// at the end need not work out the projects again.
void PrintByKind(Report &report, const AskedProjects &asked) {
  std::map<WorkKind, ValueAndCost> all;
  Table table = MarginTable(report, shared::Project);
  table.headings();
  ForProjects(asked, [&](Record<ProjectVc> &project) {
    const Link link = {Link::project, project.id};
    report.keepTogether(10);
    // The line with the name has no figures. Those of the project follow in the lines of its kinds
    // and are closed by the subtotal.
    table.uncounted({{project->Code, link}, {project->Name, link}});
    for (const auto &[kind, label, linkOfKind] : kinds) {
      const ValueAndCost sums = ProjectOrderSums(project->Code, kind);
      PrintKind(table, label, sums, {linkOfKind, project.id});
      all[kind] += sums;
    }
    table.subtotal(ProjectTotal);
    report.line();
  });

  report.keepTogether(10);
  // The summary is a second table with a total of its own, and the first one ends without a total.
  // Both come from `MarginTable`, so their columns line up.
  Table summary = MarginTable(report, shared::AllProjects);
  summary.headings();
  // No link is given, since these sums belong to no single project. If no project was found,
  // `all[kind]` creates empty sums.
  for (const auto &[kind, label, link] : kinds) PrintKind(summary, label, all[kind]);
  summary.total(shared::AllProjects);
}

// Prints one line for each project, with all kinds of work added together.
void PrintEachProject(Report &report, const AskedProjects &asked) {
  Table table = MarginTable(report, shared::Project);
  table.headings();
  ForProjects(asked, [&](Record<ProjectVc> &project) {
    const Link link = {Link::project, project.id};
    ValueAndCost sums;
    for (const WorkKind kind : workKinds) sums += ProjectOrderSums(project->Code, kind);
    table.line({{project->Code, link}, {project->Name, link}, sums.value, sums.margin()});
  });
  table.total(shared::AllProjects);
}

} // namespace

void ProjectMargins(const RcVc &spec) {
  const bool byKind = spec.Opt11 == 0;
  Report report(Title);
  (byKind ? PrintByKind : PrintEachProject)(report, ProjectsOf(spec));
}

// `SelText1` holds the project and `Opt1` the number of the kind of work. If the project is not
// found, the table is printed without entries.
void MarginsOfOneProject(const RcVc &spec) {
  namespace words = texts::WorkToInvoice;
  const auto kind = WorkKind(spec.Opt1);
  const bool ofOrders = kind == WorkKind::orders;
  const auto project = Find<ProjectVc>(spec.SelText1.view());
  const auto *named = std::ranges::find(kinds, kind, [](const auto &one) { return one.kind; });

  Report report(Title);
  if (project && named != std::end(kinds))
    report.line().at(0, project->Code, LinkOf(project)).at(70, project->Name).labelRight(480, named->label);
  // Orders have neither person nor quantity, so these columns are dropped and the order moves left
  // into the place of the person.
  Table table(report, {col::Text(Date, 0), col::Text(words::Person, 70).only(!ofOrders),
                       col::Text(ofOrders ? shared::SalesOrder : words::Item, ofOrders ? 70 : 120),
                       col::Figure(words::Quantity, 250, kind == WorkKind::hours ? ftAmount : ftDec3).only(!ofOrders),
                       col::Sum(Amount, 330), col::Sum(Margin, 420), MarginInPercent()});
  table.headings();
  // For orders, the customer of the project must also match `SelText2`. For the other kinds that
  // field is not looked at.
  if (project && (!ofOrders || IsAsked(project->CustCode, spec.SelText2)))
    for (const MarginEntry &entry : MarginEntriesOf(project->Code, kind)) {
      // Entries that come from the budget show the words for a fixed sum in place of a date.
      const bool isFixedPrice = entry.source == ProjBudgetVc::number;
      const str255 fixedSum = GetLangText(shared::FixedSum);
      table.line({isFixedPrice ? Table::Cell(fixedSum) : entry.date, entry.person, entry.item, entry.quantity,
                  entry.sums.value, entry.sums.margin()});
    }
  table.total();
}
