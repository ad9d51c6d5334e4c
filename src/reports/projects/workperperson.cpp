// Report 174: the value of each person's hours, other time rows and expenses, invoiced and not.
#include "texts/WorkPerPerson.h"
#include "modules/projects/work.h"
#include "registers/UserVc.h"
#include "reports/asked.h"
#include "reports/projects/door.h"
#include "reports/table.h"

using namespace texts::WorkPerPerson;

void WorkPerPerson(const RcVc &spec) {
  constexpr int states[] = {texts::WorkPerPerson::NotInvoiced, Invoiced, Total}, kinds[] = {Hours, Items, Expenses};
  constexpr int firstPlace = 120, width = 45;

  Report report(Title);
  std::vector<col::Column> columns = {col::Name(Person, 0, firstPlace - width)};
  {
    auto line = report.line();
    int place = firstPlace - width;
    for (const int state : states) {
      for (const int kind : kinds) columns.push_back(col::Sum(kind, place += width));
      line.labelRight(place, state);
    }
  }
  Table table(report, columns);
  table.headings();
  for (auto &person : Walk<UserVc>().within(SplitRange(spec.SelText1)).breakable()) {
    std::vector sums(columns.size() - 1, m4val::blank());
    for (auto &work :
         Walk(ProjTransVc::By::EMCode, person->UserCode).within(spec.sStartDate, spec.sEndDate).breakable()) {
      if (work->SourceKind == WorkSource::purchaseInvoice || !IsAsked(work->PRCode, spec.SelText2)) continue;
      const int kind = IsHours(*work) ? 0 : work->SourceKind == WorkSource::timeSheet ? 1 : 2;
      for (const int state : {IsInvoiced(*work) ? 1 : 0, 2}) sums[state * std::size(kinds) + kind] += work->Sum;
    }
    if (std::ranges::all_of(sums, &m4val::isBlank)) continue;
    std::vector<Table::Cell> cells = {person->UserName};
    cells.insert(cells.end(), sums.begin(), sums.end());
    table.line(cells);
  }
  table.total();
}
