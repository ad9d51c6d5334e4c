// Report 174: what each person's hours, expenses, and items in time sheets are worth without VAT: what was invoiced,
// and what was not.
#include "texts/WorkPerPerson.h"
#include "modules/projects/prices.h"
#include "modules/projects/work.h"
#include "registers/UserVc.h"
#include "reports/asked.h"
#include "reports/projects/door.h"
#include "reports/table.h"

#include <map>

using namespace texts::WorkPerPerson;

// Keeps nine sums for the current person, three kinds of work in each of three states, and prints
// them when the walk reaches the next person.
void WorkPerPerson(const RcVc &spec) {
  constexpr int states[] = {texts::WorkPerPerson::NotInvoiced, Invoiced, Total}, kinds[] = {Hours, Items, Expenses};
  constexpr int firstPlace = 120, width = 45;

  Report report(Title);
  std::vector<col::Column> columns = {col::Name(Person, 0, firstPlace - width)};
  {
    auto line = report.line();
    // Starts one width early because each column moves on before it is placed. The nine columns
    // end at 120, 165 and so on up to 480, and the state labels stand over the last column of each
    // group, at 210, 345 and 480.
    int place = firstPlace - width;
    for (const int state : states) {
      for (const int kind : kinds) columns.push_back(col::Sum(kind, place += width));
      line.labelRight(place, state);
    }
  }
  Table table(report, columns);
  table.headings();
  // Finds the persons by their work, not in the register of persons, because some have been deleted there.
  Str<5> person;
  // Prices are set up once for each project and reused, as the work of one person may alternate
  // between projects.
  std::map<std::string, NetPrices> projects;
  const std::vector none(columns.size() - 1, m4val::blank());
  std::vector sums = none;
  const auto print = [&] {
    // Covers the call before the first person and persons whose work was all filtered out.
    if (std::ranges::all_of(sums, &m4val::isBlank)) return;
    const auto user = Find<UserVc>(person);
    std::vector<Table::Cell> cells = {user ? user->UserName.view() : person.view()};
    cells.insert(cells.end(), sums.begin(), sums.end());
    table.line(cells);
    sums = none;
  };
  for (auto &work : Walk(ProjTransVc::By::EMCode).within(SplitRange(spec.SelText1)).breakable()) {
    // Relies on the walk being ordered by person. The sums still belong to the previous person, so
    // they are printed before the code is replaced.
    if (work->EMCode != person) print();
    person = work->EMCode;
    if (person.empty() || work->SourceKind == WorkSource::purchaseInvoice) continue;
    if (!IsInPeriod(work->TransDate, spec) || !IsAsked(work->PRCode, spec.SelText2)) continue;
    const int kind = IsHours(*work) ? 0 : work->SourceKind == WorkSource::timeSheet ? 1 : 2;
    const std::string project = work->PRCode.str();
    if (!projects.contains(project)) projects.emplace(project, *Find<ProjectVc>(project));
    const m4val value = projects.at(project).of(*work);
    // Each value is added twice, under its own state and under the total. An invoiced expense goes
    // to index 1 * 3 + 2 = 5 and to 2 * 3 + 2 = 8.
    for (const int state : {IsInvoiced(*work) ? 1 : 0, 2}) sums[state * std::size(kinds) + kind] += value;
  }
  // No change of person follows the last one, so that line is printed here.
  print();
  table.total();
}
