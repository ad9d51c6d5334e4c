// Report 68: what was invoiced on projects and what is left to invoice, compared with their budget or with the cost of
// the work.
#include "texts/ProjectResults.h"
#include "modules/projects/results.h"
#include "reports/projects/askedprojects.h"
#include "reports/projects/door.h"
#include "reports/table.h"
#include "texts/CustomerLedger.h"
#include "texts/ProjectReports.h"
#include "texts/ReportWords.h"

#include <map>

namespace words = texts::ProjectResults;
namespace shared = texts::ProjectReports;

namespace {

// The values are the numbers of `Opt11`, so their order must not change. Levels after `totalsOnly`
// also list the entries, which is why the code compares with `>`.
enum Level { eachProject, byKind, totalsOnly, byItem, byItemAndPerson, eachEntry };

// The value of the work on a project, less its cost or budget. Columns of the table: 3 not invoiced, 4 invoiced, 5 cost
// or budget.
m4val OverCost(col::Figures of) {
  // Stays blank if all three figures are blank. With 300 not invoiced, 500 invoiced and a cost of
  // 600, the result is 200.
  return of[3].isBlank() && of[4].isBlank() && of[5].isBlank() ? m4val::blank() : of[3] + of[4] - of[5];
}
// The same difference with its sign turned: work of 800 against a budget of 1000 gives -200 above
// and 200 left here. Zero is passed on without turning the sign.
m4val LeftOfBudget(col::Figures of) { return OverCost(of).isZero() ? OverCost(of) : -OverCost(of); }

// Joins all entries with the same item and person into one or, with `byItem`, all entries with the same item. A joined
// entry has no date and no link.
std::vector<ResultEntry> Merged(std::span<const ResultEntry> entries, Level level) {
  std::vector<ResultEntry> merged;
  // Holds the place in `merged` of the first entry for each item and person. An index stays valid
  // when the vector grows, which a pointer would not.
  std::map<std::pair<std::string, std::string>, std::size_t> places;
  for (ResultEntry entry : entries) {
    // Without the person, the entries of all persons get the same key.
    if (level == byItem) entry.person.clear();
    // `merged.size()` is the place that the entry will take if its key is new. For a known key,
    // `place` keeps the earlier one.
    const auto [place, isFirst] = places.try_emplace({entry.item.str(), entry.person.str()}, merged.size());
    if (isFirst || level == eachEntry) {
      merged.push_back(entry);
      continue;
    }
    // Two entries of 2 and 3 hours become one of 5. Date and record are cleared because they would
    // be true for only one of them. An entry that is joined with no other keeps both.
    ResultEntry &first = merged[place->second];
    first.sums += entry.sums;
    first.date = {};
    first.record = NoRecord;
  }
  return merged;
}

// Fills one table for the whole report. The constructor prints the headings, `add` is called for
// each project with a result, and `end` prints the totals after the last. The report is held by
// reference and must outlive this object.
class Results {
public:
  Results(Report &report, Level level, bool againstCost)
      : report_(report), level_(level),
        table_(report, {col::Text(words::Project, 0), col::Name(0, 70, level > totalsOnly ? 115 : 180),
                        col::Text(0, 120).only(level > totalsOnly), col::Sum(words::NotInvoiced, 240),
                        col::Sum(words::Invoiced, 320), col::Sum(againstCost ? words::Cost : words::Budget, 400),
                        col::Worked(againstCost ? words::Result : words::LeftOfBudget, 480,
                                    againstCost ? OverCost : LeftOfBudget)}) {
    table_.headings();
  }

  void add(const Record<ProjectVc> &project, const ProjectResult &result) {
    const Link link = {Link::project, project.id};
    const auto [notInvoiced, invoiced, against] = result.total();
    if (level_ == eachProject)
      return table_.line({{project->Code, link}, {project->Name, link}, {}, notInvoiced, invoiced, against});
    // Adds the project to the sums without printing a line. The lines below are printed with
    // `uncounted`, so that no amount enters the totals twice.
    table_.count({{}, {}, {}, notInvoiced, invoiced, against});
    if (level_ == totalsOnly) return;

    report_.keepTogether(8);
    report_.line().at(0, project->Code, link).at(70, project->Name, link);
    printPart(shared::Time, result.hours, result.budget);
    printPart(shared::OtherWork, result.otherWork, result.budget);
    printOrders(result.orders);
    printSum(texts::CustomerLedger::CreditNote, result.credits);
    printPart(texts::ReportWords::Prepayment, result.plan, NoRecord);
    table_.subtotal(words::ProjectTotal);
    report_.line();
  }

  void end() { table_.total(shared::AllProjects); }

private:
  void printPart(int label, std::span<const ResultEntry> entries, Recid budget) {
    if (level_ != byKind)
      for (const ResultEntry &entry : Merged(entries, level_)) {
        // A joined entry has no record and so gets no link to its work, and then none to the
        // budget either.
        const Link work = {entry.record == NoRecord ? Link::nothing : Link::projectTransaction, entry.record};
        print(entry.item, entry, work, work.kind && budget != NoRecord ? Link{Link::projectBudget, budget} : Link{});
      }
    printSum(label, entries);
  }

  void printOrders(std::span<const ResultEntry> orders) {
    if (level_ != byKind) {
      for (const ResultEntry &order : orders) {
        const std::string name = GetLangText(shared::SalesOrder).str() + " " + order.item.str();
        const Link link = {Link::order, order.record};
        print(order.isPartlyDelivered ? name + " *" : name, order, link, link);
      }
      // Explains the star, and is printed only if at least one order of the project has it.
      if (std::ranges::any_of(orders, &ResultEntry::isPartlyDelivered))
        report_.line().label(0, shared::NotFullyDelivered);
    }
    printSum(shared::Orders, orders);
  }

  void print(std::string_view name, const ResultEntry &entry, Link link, Link ofBudget) {
    const auto &[notInvoiced, invoiced, against] = entry.sums;
    table_.uncounted({{name, link},
                      {entry.person, link},
                      {entry.date, link},
                      {notInvoiced, link},
                      {invoiced, link},
                      {against, ofBudget}});
  }

  void printSum(int label, std::span<const ResultEntry> entries) {
    // A part without entries is left out together with its label.
    if (entries.empty()) return;
    // The rule and the gap below set the sum apart from its entries. `byKind` lists no entries, so
    // its sums follow each other closely.
    if (level_ != byKind) report_.rule(180, 480, lightRule);
    print(GetLangText(label), {.sums = SumOf(entries)}, {}, {});
    if (level_ != byKind) report_.line(8);
  }

  Report &report_;
  const Level level_;
  Table table_;
};

} // namespace

void ProjectResults(const RcVc &spec) {
  const ResultChoice choice = {.measure = spec.Opt6 ? Measure::quantities : Measure::amounts,
                               .againstCost = spec.Opt13 != 0,
                               .withPlan = spec.Opt12 != 0};
  Report report(words::Title);
  // Limits the option before the cast, so that 9 becomes `eachEntry` and no value outside the enum
  // reaches the comparisons.
  Results results(report, Level(std::clamp<int>(spec.Opt11, eachProject, eachEntry)), choice.againstCost);
  // Declared outside the loop, so that one object serves the results of all projects.
  CreditNotes creditNotes;
  ForProjects(ProjectsOf(spec), [&](Record<ProjectVc> &project) {
    // Projects without a result are neither printed nor counted.
    if (const ProjectResult result(*project, choice, creditNotes); !result.empty()) results.add(project, result);
  });
  results.end();
}
