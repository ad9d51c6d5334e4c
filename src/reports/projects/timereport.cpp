// Report 70: the time that persons have registered, row by row or summed up, and what it is worth without VAT.
#include "texts/TimeReport.h"
#include "modules/projects/prices.h"
#include "modules/projects/work.h"
#include "registers/ProjectVc.h"
#include "registers/TimeEntryVc.h"
#include "registers/UserVc.h"
#include "reports/asked.h"
#include "reports/links.h"
#include "reports/projects/door.h"
#include "reports/table.h"
#include "texts/ProjectReports.h"
#include "texts/WorkToInvoice.h"

using namespace texts::TimeReport;
using texts::WorkToInvoice::Person;
using texts::WorkToInvoice::ToCharge;

namespace {

// The values are the numbers of `RepVariant` and must match the phrases for report 70 in door.cpp.
enum Layout { eachRow, eachPerson, byItem, byProject };

struct Time {
  m4val hours = m4val::blank(), value = m4val::blank();

  void operator+=(const Time &more) { hours += more.hours, value += more.value; }
};
struct TimeRow {
  // A copy, because the sheet is a local object in `AddRowsOf` while the rows are used after it
  // returns.
  TimeSheetVc::Row row;
  Time time;
  bool isCharged;
};

// Hours that the customer pays, and other hours. The setting `TimeClass` of the project decides to which sum they are
// added.
struct TimeSums {
  Time charged, notCharged;

  void add(const TimeRow &one) { (one.isCharged ? charged : notCharged) += one.time; }
};

// ---- the selected rows ----------------------------------------------------------------------------------------------

void AddRowsOf(const TimeEntryVc &entry, const RcVc &spec, std::vector<TimeRow> &rows) {
  // Finds the rows of the time sheet that belong to `entry`: those with the same person, date,
  // item and project. There can be several. Two entries for the same sheet that agree in all four
  // would add the same rows twice.
  const bool withValues = spec.Opt2, allItems = spec.Opt3;
  const auto sheet = Find<TimeSheetVc>(entry.SheetNr);
  const auto project = Find<ProjectVc>(entry.PRCode);
  const NetPrices net(*project);
  const bool isCharged = project->TimeClass == 0;
  for (int place = 0; place < std::ssize(sheet.rows()); place++) {
    const TimeSheetVc::Row &row = sheet.rows()[place];
    const bool isOfEntry = row.EMCode == entry.EMCode && row.RowDate == entry.RowDate && row.ArtCode == entry.ArtCode &&
                           row.PRCode == entry.PRCode;
    // Unless `Opt3` asks for all items, only rows that count as hours are taken.
    if (!isOfEntry || !Counts(row) || !(allItems || IsHours(row))) continue;
    // Prices are looked up only if the report shows values. Otherwise an empty `WorkPrice` is
    // used.
    const auto [price, discount] = withValues ? PriceOfTimeRow(*sheet, place) : WorkPrice();
    const m4val value = net.of(row.ArtCode, M4ValMulDivDisc2(row.Qty, price, {}, discount));
    rows.push_back({row, {row.Qty, value}, isCharged});
  }
}

// Calls `take` once for each person, with the person's code, name and selected rows. The rows are sorted by the index
// `key`.
void ForPersons(const RcVc &spec, const auto &key, auto take) {
  // Holds the rows of one person at a time, so `key` must sort by person first. With entries of A,
  // A and B, the rows of A are handed over when B is met, and those of B after the loop.
  std::vector<TimeRow> rows;
  // The span given to `take` is valid only during the call, as the rows are cleared afterwards.
  // `take` never gets an empty span and may read the first row.
  const auto handOver = [&] {
    if (!rows.empty()) take(rows[0].row.EMCode, Find<UserVc>(rows[0].row.EMCode)->UserName, std::span(rows));
    rows.clear();
  };
  for (auto &entry : Walk(key).within(SplitRange(spec.SelText1)).breakable()) {
    if (!IsInPeriod(entry->RowDate, spec)) continue;
    if (!IsAsked(entry->PRCode, spec.SelText2) || !IsAsked(entry->ArtCode, spec.SelText3)) continue;
    // Has to come before `AddRowsOf`, or the first rows of the new person would go to the one
    // before.
    if (!rows.empty() && rows[0].row.EMCode != entry->EMCode) handOver();
    AddRowsOf(*entry, spec, rows);
  }
  // No other person follows the last one, so his rows are handed over here.
  handOver();
}

// ---- the layouts ----------------------------------------------------------------------------------------------------

void PrintEachRow(Report &report, const RcVc &spec) {
  Table table(report, {col::Text(Date, 0), col::Text(Project, 60), col::Text(Item, 125), col::Sum(Hours, 240),
                       col::Sum(Value, 310).only(spec.Opt2), col::Name(Text, spec.Opt2 ? 320 : 250, 480)});
  // Serves both the sums of a person and those of the whole report. The lines are uncounted
  // because their hours are already in the table's total, and a sum without hours is left out.
  const auto printSums = [&](const TimeSums &sums) {
    for (const auto &[label, time] : {std::pair(ToCharge, sums.charged), {NotCharged, sums.notCharged}})
      if (!time.hours.isBlank()) table.uncounted({{}, {}, GetLangText(label), time.hours, time.value});
  };
  table.headings();
  TimeSums all;
  ForPersons(spec, TimeEntryVc::By::EMCode, [&](auto code, auto name, std::span<TimeRow> rows) {
    table.group({.key = code, .name = name, .summed = false});
    TimeSums sums;
    for (const TimeRow &one : rows) {
      table.line({one.row.RowDate,
                  {one.row.PRCode, links::project},
                  {one.row.ArtCode, links::item},
                  one.time.hours,
                  one.time.value,
                  one.row.RowText});
      sums.add(one);
      all.add(one);
    }
    // The rule ends under the last column of figures, which is the value if `Opt2` shows it and
    // the hours if not.
    report.rule(125, spec.Opt2 ? 310 : 240);
    printSums(sums);
  });
  table.total();
  printSums(all);
}

void PrintEachPerson(Report &report, const RcVc &spec) {
  // The percentage is column 2, the hours to charge, of column 4, all hours. With 30 to charge and
  // 10 not, it is 75.0.
  Table table(report, {col::Text(Person, 0), col::Name(0, 60, 190), col::Sum(Hours, 240), col::Sum(NotCharged, 320),
                       col::Sum(texts::ProjectReports::Total, 400),
                       col::Worked(
                           ToChargePercent, 480, [](col::Figures of) { return PercentOf(of[2] + 0, of[4]); }, ftDec1)});
  table.headings();
  ForPersons(spec, TimeEntryVc::By::EMCode, [&](auto code, auto name, std::span<TimeRow> rows) {
    TimeSums sums;
    for (const TimeRow &one : rows) sums.add(one);
    table.line({code, name, sums.charged.hours, sums.notCharged.hours, sums.charged.hours + sums.notCharged.hours});
  });
  table.total();
}

// Adds up the rows of each person that have the same `field`. Only neighbours are compared, so
// `key` must sort by person and then by this field.
void PrintSummedBy(Report &report, const RcVc &spec, int heading, const auto &key, Str<20> TimeSheetVc::Row::*field) {
  Table table(report, {col::Text(heading, 0), col::Sum(Hours, 300), col::Sum(Value, 400).only(spec.Opt2)});
  table.headings();
  ForPersons(spec, key, [&](auto code, auto name, std::span<TimeRow> rows) {
    table.group({.key = code, .name = name});
    Time sum;
    for (std::size_t i = 0; i < rows.size(); i++) {
      sum += rows[i].time;
      // Goes on adding while the next row has the same value. Items A with 2 hours, A with 3 and B
      // with 1 give the lines A 5 and B 1. The test of the index comes first, so nothing is read
      // beyond the last row.
      if (i + 1 < rows.size() && rows[i + 1].row.*field == rows[i].row.*field) continue;
      table.line({rows[i].row.*field, sum.hours, sum.value});
      sum = {};
    }
  });
  table.total();
}

} // namespace

void TimeReport(const RcVc &spec) {
  Report report(Title);
  switch (spec.RepVariant) {
  case eachPerson: return PrintEachPerson(report, spec);
  // The index and the field must name the same thing, here and in the next case, or equal values
  // would not stand together.
  case byItem: return PrintSummedBy(report, spec, Item, TimeEntryVc::By::Item, &TimeSheetVc::Row::ArtCode);
  case byProject: return PrintSummedBy(report, spec, Project, TimeEntryVc::By::PRCode, &TimeSheetVc::Row::PRCode);
  // A number without a layout of its own prints the single rows.
  default: return PrintEachRow(report, spec);
  }
}
