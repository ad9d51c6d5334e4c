// The time and cost budgets of a project, in report 175.
#include "database/records/records.h"
#include "modules/projects/sums.h"
#include "registers/CostBudgetVc.h"
#include "registers/TimeBudgetVc.h"
#include "reports/links.h"
#include "reports/projects/toinvoice.h"
#include "reports/table.h"
#include "texts/ProjectReports.h"
#include "texts/WorkToInvoice.h"

using namespace texts::WorkToInvoice;
namespace shared = texts::ProjectReports;

namespace {

// The quantities are hours. With amounts asked for, each is multiplied by the row's unit price, so
// 10 hours at 80 are shown as 800.
void PrintRow(Table &table, const TimeBudgetVc::Row &row, bool amounts) {
  const auto shown = [&](const m4val &hours) { return amounts ? hours * row.UnitPrice : hours; };
  table.line({row.Person, shown(row.BudgetQty), shown(row.RegQty), shown(row.NoInvQty), row.Surcharge, row.UnitPrice});
}

// What is left to charge is stored only as a sum, NoInvSum. It is taken as it is when amounts are
// shown, and the column stays blank when quantities are.
void PrintRow(Table &table, const CostBudgetVc::Row &row, bool amounts) {
  const auto shown = [&](const m4val &quantity) { return amounts ? quantity * row.UnitPrice : quantity; };
  table.line({row.RowText, shown(row.BudgetQty), shown(row.RegQty), amounts ? row.NoInvSum : m4val::blank(),
              row.MarkupPct, row.UnitPrice});
}

// Prints each budget of type T as a caption, its rows and a subtotal. The type of the row selects
// the PrintRow overload, so a new kind of budget needs its own overload.
template <class T> void PrintAllOf(Report &report, Table &table, const ProjectVc &project, bool amounts) {
  for (auto &budget : Walk<T>(project.Code).breakable()) {
    report.keepTogether(6);
    report.line()
        .at(0, budget->ArtCode, links::item)
        .between(90, 295, budget->Comment)
        .label(300, budget->FixedSum ? shared::FixedSum : shared::TimeAndMaterial)
        .right(480, budget->BudgetSum);
    for (const auto &row : budget.rows()) PrintRow(table, row, amounts);
    table.subtotal();
  }
}

} // namespace

void PrintBudgets(Report &report, const ProjectVc &project, bool amounts) {
  // Leaves before the head is printed, so a project without budgets takes up no space in the
  // report.
  if (!Exists<TimeBudgetVc>(project.Code) && !Exists<CostBudgetVc>(project.Code)) return;
  // Amounts go into columns that are summed. Quantities go into plain figures, since hours and
  // pieces make no meaningful sum.
  const auto figure = [amounts](int heading, int place) {
    return (amounts ? col::Sum : col::Figure)(heading, place, ftAmount);
  };

  PrintProjectHead(report, Budget, project);
  Table table(report, {col::Name(Person, 20, 120), figure(shared::Budget, 180), figure(Registered, 240),
                       figure(ToCharge, 300), col::Figure(Surcharge, 360), col::Figure(UnitPrice, 420)});
  table.headings();
  PrintAllOf<TimeBudgetVc>(report, table, project, amounts);
  PrintAllOf<CostBudgetVc>(report, table, project, amounts);
  table.total();
  // Taken from the project's budgets and not from the table, so this amount is the same whether
  // the rows show quantities or amounts.
  report.line().label(300, Budgeted).right(480, ProjectBudgetTotal(project.Code));
  report.line(8);
  PrintPrepayments(report, PrepaymentsOf(project));
  report.line();
}
