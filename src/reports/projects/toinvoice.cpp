// Report 175: what can be invoiced on projects, with a preview of the invoice that the invoicing job would make now.
#include "reports/projects/toinvoice.h"

#include "blocks/ProjectClassBlock.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "messages/Jobs.h"
#include "modules/projects/prepayments.h"
#include "modules/projects/projectinvoice.h"
#include "modules/projects/sums.h"
#include "modules/projects/waiting.h"
#include "reports/links.h"
#include "reports/projects/askedprojects.h"
#include "reports/projects/door.h"
#include "reports/table.h"
#include "texts/ProjectReports.h"
#include "texts/Selections.h"
#include "texts/WorkToInvoice.h"
#include "texts/WorkToInvoiceOneItem.h"

using namespace texts::WorkToInvoice;
namespace shared = texts::ProjectReports;

namespace {

// The amounts of one project, or the sums of all projects, in home currency.
struct Position {
  // The amounts start blank, and a project that PrintPreview skips returns them untouched, so it
  // adds nothing to the sums of all projects.
  m4val time = m4val::blank(), other = m4val::blank(); // amounts of the invoice if it were made now
  ProjectSums sums;
  PrepaymentSums prepayments;

  // Adds the fields one by one. A figure that should also appear under all projects must be added
  // here by hand, or its total stays blank.
  void operator+=(const Position &more) {
    time += more.time, other += more.other;
    sums.budget += more.sums.budget, sums.invoiced += more.sums.invoiced;
    prepayments.toInvoice += more.prepayments.toInvoice, prepayments.toDeduct += more.prepayments.toDeduct;
  }
};

// The four lines kept together are the two printed here and the two of PrintPrepayments. Change
// the count when either function gains a line.
void PrintPosition(Report &report, const Position &position) {
  report.keepTogether(4);
  report.line().label(0, Time).right(180, position.time).label(250, Budgeted).right(450, position.sums.budget);
  report.line().label(0, Other).right(180, position.other).label(250, Invoiced).right(450, position.sums.invoiced);
  PrintPrepayments(report, position.prepayments);
}

// Prints the rows of the invoice and then its net sum, VAT and total. The invoice is only read, so
// prepayments must have been deducted from it before the call.
void PrintInvoice(Report &report, const InvoiceVc &invoice) {
  Table table(report,
              {col::Text(Item, 0), col::Figure(Quantity, 110, ftDec3), col::Name(Description, 120, 290),
               col::Figure(Price, 340), col::Figure(Disc, 380, ftDec1), col::Sum(Amount, 450), col::Figure(VAT, 480)});
  table.headings();
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    table.line({{row.ArtCode, links::item}, row.Quant, row.Spec, row.Price, row.vRebate, row.Sum, row.VATCode});
  report.rule(250, 450);
  // Net is derived from the total, not summed from the rows. With a total of 125.00, a round-off
  // of 0.25 and VAT of 24.75, net is 100.00. Net and VAT therefore add up to the total less the
  // round-off.
  const m4val vat = ChargedVat(invoice), net = invoice.Total - invoice.RoundOff - vat;
  report.line().label(250, Net).right(450, net);
  report.line().label(250, VAT).right(450, vat);
  report.line().label(250, shared::Total).right(450, invoice.Total).right(480, invoice.CurncyCode);
  report.line(8);
}

// Builds the invoice from what is due up to the cut-off date, dated today, and returns the
// project's amounts for the sums of all projects. A project with nothing due still gets its head
// and position, unless only projects with something to invoice are asked for.
Position PrintPreview(Report &report, const ProjectVc &project, const tLongDate &cutOff, bool onlyToInvoice) {
  ProjectInvoice preview(project, Today());
  for (const Due &due : DueOf(project, cutOff, Today())) preview.add(project, due);
  const bool hasRows = !RowsOf(preview.invoice()).empty();
  // Must come before the head is printed, so that a skipped project leaves no trace. Its budget
  // and invoiced sums are then missing from the sums of all projects too.
  if (!hasRows && onlyToInvoice) return {};

  PrintProjectHead(report, InvoicePreview, project);
  if (hasRows) {
    // Deducted after all due work has been added and before printing. As hasRows was settled
    // earlier, a deduction alone does not bring about an invoice.
    preview.deductPrepayments();
    PrintInvoice(report, preview.invoice());
  }
  // The values follow the order of the fields in Position. Time and other have the same type, so
  // swapping them would compile without a warning.
  const Position position = {preview.timeTotal, preview.otherTotal,
                             SumProjectTransactions(project.Code, Measure::amounts), PrepaymentsOf(project)};
  PrintPosition(report, position);
  report.line();
  return position;
}

// Seven lines stay together: the caption, the rule, the four lines of PrintPosition and the total.
void PrintAllPositions(Report &report, const Position &all) {
  report.keepTogether(7);
  report.line().label(0, shared::AllProjects);
  report.rule(blackRule);
  PrintPosition(report, all);
  // Only time and other work are added here. Prepayments are shown above but are not part of this
  // total.
  report.line().label(0, shared::Total).right(180, all.time + all.other);
}

// Prints one line for each kind of waiting document that has names, and nothing if both lists are
// empty. The second entry takes its type from the std::pair of the first, so both must hold the
// same types.
void PrintWaiting(Report &report, const WaitingForInvoices &waiting, const tLongDate &cutOff) {
  for (const auto &[words, names] : {std::pair(msg::TimeSheetsWait, waiting.timeSheets(cutOff)),
                                     {msg::PrepaymentsDue, waiting.prepayments().text()}})
    if (!names.empty()) report.line().at(0, GetLangText(words).str() + names);
}

} // namespace

void PrintProjectHead(Report &report, int section, const ProjectVc &project) {
  const auto print = [&](int label, std::string_view code, std::string_view name) {
    report.line().label(0, label).at(90, code).at(190, name);
  };
  // The head takes at most six lines and a gap. The larger count keeps the start of what follows
  // on the same page.
  report.keepTogether(12);
  report.line().label(0, section);
  report.rule(blackRule);
  print(shared::Project, project.Code, project.Name);
  print(shared::Customer, project.CustCode, project.CustName);
  print(texts::Selections::ProjectLeader, project.PRLeader, project.LeaderName);
  if (!project.PRClass.empty()) {
    // A class code that is no longer in the settings is still printed, with an empty name.
    const auto *named = FindSettings(&ProjectClassBlock::Code, project.PRClass);
    print(shared::Class, project.PRClass, named ? named->Name.view() : "");
  }
  report.line(8);
}

// Works on a record made from the stored project, as it would be invoiced today. Unless the plan
// is final, what was invoiced before is subtracted: with 1000 due and 400 invoiced, 600 is left.
// With a final plan, the amount due is taken as it stands. Both results are then converted by
// NetPrices.
PrepaymentSums PrepaymentsOf(const ProjectVc &stored) {
  const auto project = AsInvoicedToday(Record(stored));
  const NetPrices net(*project);
  const PlanDue plan = ProjectPlanDue(*project, Today());
  return {net.ofPrepayment(plan.isFinal ? plan.due : plan.due - project->PrepaidInvoiced),
          net.ofPrepayment(PrepaymentToDeduct(*project))};
}

// Shared by the preview and the budgets. PrintPosition counts on exactly two lines from here.
void PrintPrepayments(Report &report, const PrepaymentSums &sums) {
  report.line().label(250, PrepaymentLeftToInvoice).right(450, sums.toInvoice);
  report.line().label(250, PrepaymentLeftToDeduct).right(450, sums.toDeduct);
}

void WorkToInvoice(const RcVc &spec) {
  const bool onlyToInvoice = spec.Opt2, withBudgets = spec.Opt3, withWork = spec.Opt4, eachEntry = spec.Opt5,
             amounts = spec.Opt6, withPreview = spec.Opt7;
  AskedProjects asked = ProjectsOf(spec);
  // Overrides what ProjectsOf took from the selection, so open and closed projects are both
  // covered.
  asked.open = asked.closed = true;

  Report report(texts::WorkToInvoiceOneItem::Title);
  WorkSums allWork;
  Position all;
  WaitingForInvoices waiting;
  ForProjects(asked, [&](Record<ProjectVc> &project) {
    if (project->NoInvoicing) return;
    // Budgets come before the test of IsInvoicedToday, so they are also printed for projects that
    // are not invoiced today. The work, the preview and the waiting documents are limited to those
    // that are.
    if (withBudgets && !(onlyToInvoice && ProjectInvoiceableTotal(project->Code).isZero()))
      PrintBudgets(report, *project, amounts);
    if (!IsInvoicedToday(*project)) return;
    waiting.add(*project, Today());
    if (withWork) {
      const WorkSums sums = PrintWorkNotInvoiced(report, *project, spec.SelDate1, eachEntry);
      allWork.work += sums.work;
      allWork.budget += sums.budget;
    }
    if (withPreview) all += PrintPreview(report, *project, spec.SelDate1, onlyToInvoice);
  });
  // With both sections asked for, only the totals of the preview are printed, and the sums in
  // allWork are not used.
  if (withPreview) {
    PrintAllPositions(report, all);
  } else if (withWork) {
    report.rule(blackRule);
    report.line().label(0, AllProjectsToInvoice).right(390, allWork.work).right(480, allWork.budget);
  }
  if (withPreview || withWork) PrintWaiting(report, waiting, spec.SelDate1);
}
