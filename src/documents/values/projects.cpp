// The fields that time sheets and projects can print. The rows of a printed project are the time that was worked on it
// in a period.
#include "blocks/ProjectFormBlock.h"
#include "blocks/TimeSheetFormBlock.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "modules/projects/prices.h"
#include "modules/projects/sums.h"
#include "modules/projects/work.h"
#include "registers/ProjectVc.h"
#include "registers/TimeSheetVc.h"
#include "texts/PrintJobs.h"

// Reads all time entries once, for all projects: they are sorted by person, so the entries of one project cannot be
// read alone.
TimeOfProjects::TimeOfProjects(const RcVc &spec, std::string_view only) {
  // An empty `only` takes the entries of all projects. Otherwise the PRCode must match it exactly.
  // The entries are copied in the order of the walk, and a project gets a key only with its first
  // entry in the period.
  for (auto &entry : Walk<TimeEntryVc>().breakable())
    if (DateInRange(entry->RowDate, spec.sStartDate, spec.sEndDate) && (only.empty() || entry->PRCode == only))
      byProject_[entry->PRCode.str()].push_back(*entry);
}

// The span points into the vector in byProject_, so it must not be used after this object is gone.
// A project without time in the period gives an empty span. The lookup uses find(), as a const
// method cannot add a missing key.
std::span<const TimeEntryVc> TimeOfProjects::of(std::string_view project) const {
  const auto found = byProject_.find(std::string(project));
  return found == byProject_.end() ? std::span<const TimeEntryVc>() : found->second;
}

namespace {

// A row of a time sheet with its price. The row is a copy, because BuildProjectTimeTable replaces
// the sheet it came from while the table is still growing.
struct WorkedTime {
  TimeSheetVc::Row row;
  WorkPrice price;
};

// A time entry leads to its sheet by SheetNr, and the sheet's row supplies the text, the quantity
// and the price. The row is found by comparing person, date, item and project. An entry that
// matches no row adds nothing to the table.
std::vector<WorkedTime> BuildProjectTimeTable(std::span<const TimeEntryVc> entries) {
  std::vector<WorkedTime> table;
  Record<TimeSheetVc> sheet;
  for (const TimeEntryVc &entry : entries) {
    // Keeps the last sheet, so that neighbouring entries of one sheet read it once: sheet numbers
    // 7, 7, 9 need two reads. The first test covers the start, when no sheet has been read yet.
    if (!sheet || sheet->SerNr != entry.SheetNr) sheet = Find<TimeSheetVc>(entry.SheetNr);
    // Counts by index, because PriceOfTimeRow needs the sheet and the position of the row in it.
    for (int i = 0; i < std::ssize(sheet.rows()); i++) {
      const TimeSheetVc::Row &row = sheet.rows()[i];
      if (Counts(row) && row.EMCode == entry.EMCode && row.RowDate == entry.RowDate && row.ArtCode == entry.ArtCode &&
          row.PRCode == entry.PRCode)
        table.push_back({row, PriceOfTimeRow(*sheet, i)});
    }
  }
  return table;
}

class ProjectValues final : public DocValues {
public:
  // The project is kept by reference and must outlive this object. `time` is needed only here,
  // since the table copies what it uses.
  ProjectValues(const ProjectVc &project, const TimeOfProjects &time)
      : project_(project), time_(BuildProjectTimeTable(time.of(project.Code))) {
    type = DocType::project;
    entitle(texts::PrintJobs::Project, project.Code);
    form.block = ProjectFormBlock::number;
    // Each line of the table is one printed row, so the index in row() is a position in time_.
    rowCount = static_cast<int>(time_.size());
  }

  DocValue row(int code, int index) const override {
    const WorkedTime &time = RowOrEmpty(time_, index);
    const auto &[row, price] = time;
    switch (code) {
    case FormField::item: return row.ArtCode;
    case FormField::quantity: return row.Qty;
    case FormField::description: return row.RowText;
    case FormField::unitPrice: return price.price;
    case FormField::today: return row.RowDate;
    // Worked out by the same function that total() adds up, so the rows and the total follow the
    // same calculation.
    case FormField::netSum: return ValueOf(time);
    case FormField::timeRowUser: return row.EMCode;
    case FormField::timeRowProject: return row.PRCode;
    case FormField::timeRowUserName: return UserNameByCode(row.EMCode);
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    using Plan = ProjectVc::Row;
    const ProjectVc &project = project_;
    // A function rather than a value, so that the transactions are summed only for fields that
    // need them. Parameter "1" asks for amounts. Anything else, also an empty parameter, gives
    // quantities.
    const auto sums = [&] {
      return SumProjectTransactions(project.Code, field.parameter == "1" ? Measure::amounts : Measure::quantities);
    };
    switch (field.code) {
    case FormField::nameAndAddress: return AddressOf(*Find<CustVc>(project.CustCode));
    case FormField::contactOrInvoicingRemark: return project.InvRemark;
    case FormField::planDate: return plan(&Plan::PlanDate);
    case FormField::planUser: return plan(&Plan::PlanUser);
    case FormField::planAmount: return plan(&Plan::PlanAmount);
    case FormField::planTextOrInvoiceComment: return plan(&Plan::PlanText);
    case FormField::planInvoiceNumber: return plan(&Plan::PlanInvNr);
    case FormField::textLines: return Lines({project.InvLine1, project.InvLine2, project.InvLine3});
    case FormField::projectDescription: return description();
    case FormField::projectName: return project.Name;
    case FormField::projectLeader: return project.LeaderName;
    case FormField::startDate: return project.StartDate;
    case FormField::endDate: return project.EndDate;
    case FormField::projectCode: return project.Code;
    case FormField::projectSum3: return sums().notInvoiced;
    case FormField::projectSum2: return sums().invoiced;
    case FormField::projectSum1: return sums().budget;
    case FormField::projectOrderSum: return cost();
    // Ignores the field's parameter and takes amounts, since the cost of orders can only be
    // subtracted from money. With 800 invoiced, 200 not invoiced and a cost of 300, it prints 700.
    case FormField::projectSumLessOrders:
      return WorkedIn(SumProjectTransactions(project.Code, Measure::amounts)) - cost();
    // Both calls use the same measure, so hours are never mixed with money. A budget of 100 with
    // 60 invoiced and 15 not invoiced leaves 25. The result is negative once the work exceeds the
    // budget.
    case FormField::projectSumLeft: return sums().budget - WorkedIn(sums());
    case FormField::lastPlanDate: return lastPlanned(&Plan::PlanDate);
    case FormField::lastPlanAmount: return lastPlanned(&Plan::PlanAmount);
    case FormField::lastPlanUser: return lastPlanned(&Plan::PlanUser);
    case FormField::lastPlanText: return lastPlanned(&Plan::PlanText);
    case FormField::lastPlanInvoiceNumber: return lastPlanned(&Plan::PlanInvNr);
    default: return DocValue::unknown();
    }
  }

  // Totals of the time in the period.
  DocValue total(const DocField &field) const override {
    switch (field.code) {
    // Adds up the whole table, whichever page the field is on.
    case FormField::total: return SumOf(time_, ValueOf);
    case FormField::totalQuantity: return SumOf(time_, [](const WorkedTime &time) { return time.row.Qty; });
    default: return DocValue::unknown();
    }
  }

private:
  // Used for single rows and for the total. A change here affects both.
  static m4val ValueOf(const WorkedTime &time) {
    return M4ValMulDivDisc2(time.row.Qty, time.price.price, {}, time.price.discount);
  }

  // Empty lines are kept, as they separate paragraphs.
  DocValue description() const {
    DocValue lines;
    for (const auto &line : {project_.Text0, project_.Text1, project_.Text2, project_.Text3, project_.Text4,
                             project_.Text5, project_.Text6, project_.Text7, project_.Text8, project_.Text9})
      lines.add(line);
    return lines;
  }

  // Work counts as done whether it has been invoiced or not. The budget is not part of it.
  static m4val WorkedIn(const ProjectSums &sums) { return sums.invoiced + sums.notInvoiced; }

  // Adds the cost of all kinds of work. The result is not kept, so each field that uses it works
  // it out again.
  m4val cost() const {
    return SumOf(workKinds, [&](WorkKind kind) { return ProjectOrderSums(project_.Code, kind).cost; });
  }

  // One column of the project's plan of prepayments. All its rows are printed on every page.
  template <class Field> DocValue plan(Field ProjectVc::Row::*field) const {
    // Adds one text for each row of the plan, without skipping any. Thus the same line in two
    // columns belongs to the same row, and lastPlanned() can find the last row by its number.
    DocValue column;
    for (const ProjectVc::Row &row : RowsOf(project_)) column.add(DocValue(row.*field).text());
    return column;
  }
  template <class Field> DocValue lastPlanned(Field ProjectVc::Row::*field) const {
    return LineOf(plan(field), static_cast<int>(RowsOf(project_).size()));
  }

  const ProjectVc &project_;
  const std::vector<WorkedTime> time_;
};

class TimeSheetValues final : public RecordValues<TimeSheetVc> {
public:
  explicit TimeSheetValues(const TimeSheetVc &sheet)
      : RecordValues(DocType::timeSheet, sheet, TimeSheetFormBlock::number, texts::PrintJobs::TimeSheet) {
    // After this, positions in rows_ can differ from those in the sheet. If the second of three
    // rows is struck out, index 1 is the third row of the sheet.
    std::ranges::copy_if(RowsOf(sheet), std::back_inserter(rows_),
                         [](const TimeSheetVc::Row &row) { return Counts(row); });
    // Must be the size of rows_ and not of the sheet, because row() reads rows_ by this index.
    rowCount = static_cast<int>(rows_.size());
  }

  DocValue row(int code, int index) const override {
    const TimeSheetVc::Row &row = RowOrEmpty(rows_, index);
    switch (code) {
    case FormField::item: return row.ArtCode;
    case FormField::quantity: return {row.Qty, ftDec3};
    case FormField::today: return row.RowDate;
    case FormField::textLines: return row.RowText;
    case FormField::projectCode: return row.PRCode;
    case FormField::userCode: return row.EMCode;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    switch (field.code) {
    case FormField::comment: return record_.Comment;
    case FormField::documentNumber: return record_.SerNr;
    case FormField::documentDate: return record_.TransDate;
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    // The total is a quantity here, not money. It is the sum stored in the sheet and is not added
    // up from rows_.
    return field.code == FormField::netSum ? DocValue(record_.TimeQty, ftDec3) : DocValue::unknown();
  }

private:
  std::vector<TimeSheetVc::Row> rows_; // without rows that are struck out
};

} // namespace

// The project must stay alive as long as the document. `time` may be released earlier.
DocPointer ProjectDocument(const ProjectVc &project, const TimeOfProjects &time) {
  return std::make_unique<ProjectValues>(project, time);
}
DocPointer TimeSheetDocument(const TimeSheetVc &sheet) { return std::make_unique<TimeSheetValues>(sheet); }
