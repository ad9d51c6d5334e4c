// Report 100: the rows of the pay slips of a period, summed by account. Report 103: the rows that the next pay slips
// will have.
#include "core/needs.h"
#include "modules/payroll/pay.h"
#include "reports/asked.h"
#include "reports/links.h"
#include "reports/payroll/door.h"
#include "reports/table.h"
#include "texts/OrderStatus.h"
#include "texts/PaySlipPreview.h"
#include "texts/PaySlipSummaryByAccount.h"
#include "texts/PaySlips.h"
#include "texts/TransactionJournal.h"

#include <algorithm>

namespace {

// Both reports print their rows through this table and PrintRows(). In the small edition the
// column for objects is left out, but PrintRows() still passes a cell for it, so the cells after
// it keep their places.
Table TableOfRows(Report &report) {
  using namespace texts::TransactionJournal;
  return Table(report, {col::Text(Account, 20), col::Name(texts::OrderStatus::Objects, 60, 155).only(!IsSmallEdition()),
                        col::Name(Name, 160, 310), col::Sum(Debit, 390), col::Sum(Credit, 480)});
}

void PrintRows(Table &table, const PaySlipVc &slip) {
  for (const PaySlipVc::Row &row : RowsOf(slip)) {
    // The sign decides the column: a sum of -250 is printed as 250 in credit, a sum of 250 or zero
    // in debit. The other column stays blank.
    const bool isCredit = row.Sum.isNegative();
    table.line({{row.Account, links::account},
                row.Objects,
                row.Comment,
                isCredit ? m4val::blank() : row.Sum,
                isCredit ? -row.Sum : m4val::blank()});
  }
}

} // namespace

void PaySlipSummary(const RcVc &spec) {
  const std::string_view person = spec.SelText1, department = spec.SelText2;

  Report report(texts::PaySlipSummaryByAccount::Title);
  // This pay slip only holds the sums; the rows of all the chosen slips are added to it by account
  // and objects.
  Record<PaySlipVc> summary;
  for (auto &slip : Walk(PaySlipVc::By::TransDate).within(spec.sStartDate, spec.sEndDate).breakable())
    if (IsAsked(slip->PerCode, person) && IsAsked(slip->DepCode, department))
      for (const PaySlipVc::Row &row : slip.rows()) AddPaySlipRow(*summary, row.Account, row.Objects, row.Sum, true);
  // The rows were added in the order of the slips, so they are sorted by account, and within an
  // account by objects, before they are printed.
  std::ranges::stable_sort(RowsOf(*summary), {},
                           [](const PaySlipVc::Row &row) { return std::pair(row.Account.view(), row.Objects.view()); });
  Table table = TableOfRows(report);
  table.headings();
  PrintRows(table, *summary);
  table.total();
}

void PaySlipPreview(const RcVc &spec) {
  using namespace texts::PaySlipPreview;
  const auto &department = spec.SelText2;
  // Worked out once, from today's date, so that all the persons are computed for the same pay
  // period.
  const PayPeriodBlock period = PayPeriodFor(spec.SelText3, Today());

  Report report(Title);
  Table persons(report,
                {col::Text(Code, 0), col::Name(Name, 130, 275), col::Name(Details, 280, 420), col::Figure(0, 480)});
  Table rows = TableOfRows(report);
  // Two tables write to the same report in turn, so both headings are printed here, before the
  // first person.
  persons.headings(false);
  rows.headings(false);
  for (auto &person : Walk<PersonVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!IsAsked(person->DepCode, department)) continue;
    // A new slip for each person, so that no rows of the previous one remain in it. Its rows are
    // computed here and not read from existing pay slips.
    Record<PaySlipVc> slip;
    ComputePaySlipRows(*person, spec.SelText3, period, *slip);
    report.keepTogether(5);
    report.rule();
    persons.line({{person->PerCode, LinkOf(person)}, person->PerName, person->Text1, person->DepCode});
    PrintRows(rows, *slip);
    report.line(5);
    // The amounts paid out are printed below the rows with their right edge at 390, that of the
    // debit column, but they are not passed to the table.
    for (const auto &[account, name, amount] : PaidOutAmounts(*slip))
      report.line().at(160, name).right(390, amount).label(400, texts::PaySlips::PaidOut);
  }
}
