// Time sheets. In an approved time sheet, no row is changed: the user strikes out wrong rows, and adds new ones below.
// The project transactions for an approved time sheet are made in work.cpp.
#include "database/records/imports.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/approving.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "messages/Projects.h"
#include "modules/projects/budgets.h"
#include "modules/projects/door.h"
#include "registers/EmplTypeVc.h"
#include "registers/ItemVc.h"
#include "registers/ProjectVc.h"
#include "registers/UserVc.h"

namespace {

using Row = TimeSheetVc::Row;

void BeginTimeSheet(TimeSheetVc &sheet) {
  sheet.TransDate = Today();
  sheet.OKFlag = sheet.Status = 0;
  TakeNumberAway(sheet);
}

// Rows that were struck out in the original are not copied.
void CopyTimeSheet(TimeSheetVc &sheet) {
  BeginTimeSheet(sheet);
  for (int row = static_cast<int>(RowsOf(sheet).size()); row-- > 0;)
    if (!Counts(RowsOf(sheet)[row])) RemoveRow(sheet, row);
}

void TimeSheetTyped(TimeSheetVc &sheet, const TimeSheetVc &, FieldRef field) {
  if (field == &Row::ArtCode) TakeKind(RowsOf(sheet)[field.row]);
}

// Fills in what other programs may leave out.
void CompleteRows(TimeSheetVc &sheet, std::size_t first = 0) {
  for (Row &row : RowsOf(sheet).subspan(first)) {
    // A row with an item is work (RowKind 1).
    if (row.RowKind == 0 && !row.ArtCode.empty()) row.RowKind = 1;
    if (row.RowKind != 1) continue;
    TakeKind(row);
    // Without a date, the work would be missing in all reports for a period.
    if (sheet.OKFlag && row.RowDate.empty()) row.RowDate = sheet.TransDate;
  }
  SumRows(sheet);
}

void ShowApproval(TimeSheetVc &sheet) { sheet.Status = sheet.OKFlag ? TickInLists : 0; }

// A text file may have the items after the time sheet. Then the rows of the time sheet are completed again at the end
// of the import.
void CompleteImported(TimeSheetVc &sheet) {
  if (restoringBackup) return;
  ShowApproval(sheet);
  CompleteRows(sheet);
  const auto isThere = [](const Row &row) { return row.ArtCode.empty() || Exists<ItemVc>(row.ArtCode); };
  if (!textImportRuns || std::ranges::all_of(RowsOf(sheet), isThere)) return;
  AtImportEnd([number = sheet.SerNr] {
    auto stored = Find<TimeSheetVc>(number);
    if (!stored) return;
    CompleteRows(*stored);
    StoreRecord(stored);
  });
}

// Project transactions refer to a row of an approved time sheet by its index. So stored rows can only be struck out,
// and new rows can only be added below them.
void KeepTimeSheet(const TimeSheetVc &stored, TimeSheetVc &sheet) {
  if (!stored.OKFlag) return;
  const std::vector<Row> sent(RowsOf(sheet).begin(), RowsOf(sheet).end());
  CopyRecordBuffer(TimeSheetVc::number, &stored, &sheet);
  for (std::size_t place = 0; place < sent.size(); place++)
    if (place >= RowsOf(stored).size())
      AddRow(sheet, sent[place]);
    else if (sent[place].RemoveFlag && Counts(RowsOf(stored)[place]))
      RowsOf(sheet)[place].RemoveFlag = 1;
}

// ---- the check ------------------------------------------------------------------------------------------------------

bool MayWorkOn(const UserVc &person, const Str<20> &project) {
  return !person.ProjLimit || std::ranges::count(RowsOf(person), project, &UserVc::Row::PRCode);
}

bool MayWorkAs(const UserVc &person, const Str<20> &item) {
  const auto type = Find<EmplTypeVc>(person.EmplType);
  return !type->ItemLimit || std::ranges::count(type.rows(), item, &EmplTypeVc::Row::ArtCode);
}

int CheckRow(const Row &row, int place) {
  const auto refuse = [place](int message, auto column) { return SetCellError<TimeSheetVc>(message, place, column); };
  const auto project = Find<ProjectVc>(row.PRCode);
  if (!project) return refuse(msg::ProjectMissing, &Row::PRCode);
  if (project->Closed) return refuse(msg::ProjectClosed, &Row::PRCode);
  const auto person = Find<UserVc>(row.EMCode);
  if (!person) return refuse(msg::PersonMissing, &Row::EMCode);
  if (!MayWorkOn(*person, row.PRCode)) return refuse(msg::PersonNotOnProject, &Row::PRCode);
  if (!MayWorkAs(*person, row.ArtCode)) return refuse(msg::ItemNotForEmployeeType, &Row::ArtCode);
  const int fault = FaultOfWorkItem(row.ArtCode);
  return fault ? refuse(fault, &Row::ArtCode) : 0;
}

// For a row that was approved earlier. Its project may have been closed since, so the row is not checked as a new one.
// It may be struck out only as long as its work is not invoiced.
int CheckApprovedRow(const TimeSheetVc &sheet, const TimeSheetVc &stored, int place) {
  if (RowsOf(sheet)[place].RemoveFlag == RowsOf(stored)[place].RemoveFlag) return 0;
  const auto work = WorkOfRow(WorkSource::timeSheet, sheet.SerNr, place);
  return work && IsInvoiced(*work) ? SetCellError<TimeSheetVc>(msg::RowIsInvoiced, place, &Row::RowDate) : 0;
}

int ValidateTimeSheet(TimeSheetVc &sheet, const TimeSheetVc *stored, Occasion) {
  if (const int error = CheckNumber(sheet, stored)) return error;
  const std::ptrdiff_t approvedRows = stored && stored->OKFlag ? std::ssize(RowsOf(*stored)) : 0;
  CompleteRows(sheet, approvedRows);
  for (int place = 0; place < std::ssize(RowsOf(sheet)); place++) {
    const Row &row = RowsOf(sheet)[place];
    if (const int error = place < approvedRows ? CheckApprovedRow(sheet, *stored, place)
                          : Counts(row)        ? CheckRow(row, place)
                                               : 0)
      return error;
  }
  ShowApproval(sheet);
  return 0;
}

} // namespace

std::span<const RegisterRules> TimeSheetRules() {
  static const RegisterRules rules[] = {
      Rules<TimeSheetVc>{
          .validate = ValidateTimeSheet,
          .keep = KeepTimeSheet,
          .mayDelete = MayDeleteUnapproved,
          .defaults = BeginTimeSheet,
          .resetDuplicate = CopyTimeSheet,
          .typed = TimeSheetTyped,
          .typedFields = {&Row::ArtCode, &Row::Qty},
          .sumUp = SumRows,
          .prepareImport = CompleteImported,
      },
  };
  return rules;
}

std::span<const RecordAction> TimeSheetActions() {
  static const RecordAction actions[] = {
      Action<TimeSheetVc>{.number = RecordActions::approveTimeSheet, .run = ApproveAndStore<TimeSheetVc>},
  };
  return actions;
}
