// Makes a project transaction for each row of a time sheet, purchase invoice or expense that is for a project. Also
// maintains two indexes: of the rows of time sheets (TimeEntryVc), and of documents with costs (ProjCostVc).
#include "modules/projects/work.h"

#include "ledger/money/amounts.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "messages/Projects.h"
#include "modules/projects/door.h"
#include "modules/projects/prices.h"
#include "registers/ExpenseVc.h"
#include "registers/ProjCostVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ShipVc.h"
#include "registers/StockOutVc.h"
#include "registers/TimeEntryVc.h"
#include "registers/UserVc.h"
#include "values/PurchaseInvoiceKind.h"

namespace {

// ---- transactions ---------------------------------------------------------------------------------------------------

void StoreWork(std::int16_t source, std::int32_t document, int row, const ProjTransVc &figures) {
  Record<ProjTransVc> work(figures);
  work->SourceKind = source;
  work->SourceNr = document;
  work->SourceRow = static_cast<std::int16_t>(row);
  work->InvQty = work->Qty;
  work->InvNr = NotInvoiced;
  StoreRecord(work);
}

m4val UnitCostOf(const ProjTransVc &work) {
  if (IsHours(work)) {
    const auto person = Find<UserVc>(work.EMCode);
    return person ? person->HourCost : m4val::blank();
  }
  const auto item = Find<ItemVc>(work.ArtCode);
  return item ? item->CostPrice + item->ExtraCost : m4val::blank();
}

ProjTransVc WorkOf(const TimeSheetVc::Row &row) {
  ProjTransVc work = {.TransDate = row.RowDate, .ArtCode = row.ArtCode, .PRCode = row.PRCode, .EMCode = row.EMCode};
  work.Typed = OpenedRecord::nothingTyped;
  work.Qty = row.Qty;
  work.Price = work.Discount = work.UnitCost = m4val::blank();
  work.PriceKind = row.PriceKind;
  TakePrices(work);
  work.Sum = M4ValMulDivDisc2(work.Qty, work.Price, {}, work.Discount);
  work.Margin = MarginOf(work);
  work.TransText = row.RowText;
  return work;
}

template <class Row> ProjTransVc WorkOf(const Row &row, const tLongDate &date, const m4val &cost, int sign = 1) {
  const m4val quantity = row.Qty.isZero() ? m4val(1) : row.Qty;
  ProjTransVc work = {.TransDate = date, .ArtCode = row.ItemCode, .PRCode = row.PRCode};
  work.Typed = OpenedRecord::nothingTyped | OpenedRecord::bitOf(ProjTransVc::number, &ProjTransVc::Price);
  work.Qty = quantity * sign;
  work.Price = work.UnitCost = cost / quantity;
  work.Discount = m4val::blank();
  TakeMarkup(work);
  work.Sum = cost * sign + M4ValRound(EvalPercentText(cost * sign, work.MarkupText), 2);
  work.Margin = work.Sum - cost * sign;
  work.TransText = row.Comment;
  return work;
}

ProjTransVc WorkOf(const ExpenseVc &expense, const ExpenseVc::Row &row) {
  ProjTransVc work = WorkOf(row, expense.TransDate, MultiplyByRate(row.Sum - row.VATVal, expense.ExchRate));
  work.EMCode = expense.PersonCode;
  return work;
}

ProjTransVc WorkOf(const PurchInvVc &invoice, const PurchInvVc::Row &row) {
  const int sign = invoice.InvType == PurchaseInvoiceKind::credit ? -1 : 1;
  return WorkOf(row, invoice.TransDate, MultiplyByRate(row.Sum, invoice.ExchRate), sign);
}

template <class Row> bool HasProject(const Row &row) {
  return row.RowKind == 1 && !row.Excluded && !row.PRCode.empty();
}
bool HasProject(const TimeSheetVc::Row &row) { return Counts(row) && !row.PRCode.empty(); }

template <class T> void ChargeRows(std::int16_t source, const T &document) {
  for (int place = 0; place < std::ssize(RowsOf(document)); place++)
    if (const auto &row = RowsOf(document)[place]; HasProject(row) && !WorkOfRow(source, document.SerNr, place))
      StoreWork(source, document.SerNr, place, WorkOf(document, row));
}

void Charge(const ExpenseVc &expense) { ChargeRows(WorkSource::expense, expense); }
void Charge(const PurchInvVc &invoice) { ChargeRows(WorkSource::purchaseInvoice, invoice); }

// Makes the project transactions of a time sheet. If the time sheet was corrected, this adds transactions for the new
// rows, and deletes those of rows that were struck out.
void Charge(const TimeSheetVc &sheet) {
  for (int place = 0; place < std::ssize(RowsOf(sheet)); place++) {
    const TimeSheetVc::Row &row = RowsOf(sheet)[place];
    const auto work = WorkOfRow(WorkSource::timeSheet, sheet.SerNr, place);
    if (HasProject(row) && !work) StoreWork(WorkSource::timeSheet, sheet.SerNr, place, WorkOf(row));
    if (row.RemoveFlag && work && !IsInvoiced(*work)) DeleteRecordById(work);
  }
}

// ---- indexes --------------------------------------------------------------------------------------------------------

// Adds an entry to an index, unless the index already has one with the same values.
template <class T> void AddEntry(T entry) { InsertOrUpdateRecord(T::number, &entry, false); }

ProjCostVc CostEntry(const TimeSheetVc &sheet, const TimeSheetVc::Row &row) {
  return {sheet.SerNr, row.RowDate, row.PRCode, 1};
}
ProjCostVc CostEntry(const ShipVc &shipment) { return {shipment.SerNr, shipment.ShipDate, shipment.PRCode, 2}; }
ProjCostVc CostEntry(const StockOutVc &issue) { return {issue.SerNr, issue.TransDate, issue.PRCode, 3}; }

void Index(const TimeSheetVc &sheet) {
  for (auto &entry : Walk(TimeEntryVc::By::SheetNr, sheet.SerNr)) DeleteRecordById(entry);
  for (const TimeSheetVc::Row &row : RowsOf(sheet)) {
    if (Counts(row)) AddEntry(TimeEntryVc{sheet.SerNr, row.RowDate, row.ArtCode, row.EMCode, row.PRCode});
    if (!row.PRCode.empty()) AddEntry(CostEntry(sheet, row));
  }
}

template <class T> void IndexGoods(T &document, Recid) {
  if (document.OKFlag && !document.PRCode.empty()) AddEntry(CostEntry(document));
}

template <class T> void ForgetGoods(const T &document) {
  const ProjCostVc entry = CostEntry(document);
  if (Recid id; RecordExists(ProjCostVc::number, &entry, &id)) DeleteRecordById(ProjCostVc::number, &entry, id);
}

// ---- the rules ------------------------------------------------------------------------------------------------------

// Makes the project transactions that an imported document lacks. This waits for the end of the import, as prices and
// project transactions may come later in the text file than the document. A backup already has all transactions.
template <class T> void ChargeImported(T &document, Recid) {
  const auto hasProject = [](const typename T::Row &row) { return HasProject(row); };
  if (!document.OKFlag || restoringBackup || std::ranges::none_of(RowsOf(document), hasProject)) return;
  if (!textImportRuns) return Charge(document);
  AtImportEnd([number = document.SerNr] { Charge(*Find<T>(number)); });
}

void EnterTime(TimeSheetVc &sheet, Recid) {
  if (!sheet.OKFlag) return;
  Charge(sheet);
  Index(sheet);
}

void EnterImportedTime(TimeSheetVc &sheet, Recid id) {
  ChargeImported(sheet, id);
  if (sheet.OKFlag) Index(sheet);
}

template <class T> void ChargeOnApproval(const T &document, const T *stored) {
  if (IsApprovedNow(document, stored)) Charge(document);
}

template <class T> Rules<T> CostWorkRules() {
  return {
      .afterInsert = [](T &document, Recid) { ChargeOnApproval<T>(document, nullptr); },
      .afterUpdate = [](T &document, const T &stored, Recid) { ChargeOnApproval(document, &stored); },
      .afterImport = ChargeImported<T>,
  };
}

template <class T> Rules<T> GoodsWorkRules() {
  return {
      .afterInsert = IndexGoods<T>,
      .afterUpdate = [](T &document, const T &, Recid id) { IndexGoods(document, id); },
      .onDelete = ForgetGoods<T>,
      .afterImport = IndexGoods<T>,
  };
}

void BeginWork(ProjTransVc &work) {
  BlankAmounts(work);
  work.TransDate = Today();
  work.SourceKind = WorkSource::timeSheet;
  work.SourceNr = -1;
  work.InvNr = NotInvoiced;
}

// Refuses work on an unknown project, as it could never be invoiced.
int ValidateWork(ProjTransVc &work, const ProjTransVc *stored, Occasion) {
  if (stored || Exists<ProjectVc>(work.PRCode)) return 0;
  return SetFieldError(msg::ProjectMissing, &ProjTransVc::PRCode);
}

// A copy belongs to no document and no invoice.
void CopyWork(ProjTransVc &work) {
  TakeOffDocument(work);
  work.InvNr = NotInvoiced;
}

} // namespace

void TakePrices(ProjTransVc &work) {
  if (work.Price.isBlank()) {
    const auto [price, discount] = GetHourlyPrice(work.PRCode, work.ArtCode, work.EMCode);
    work.Price = price;
    if (work.Discount.isBlank()) work.Discount = discount;
  }
  if (work.UnitCost.isBlank()) work.UnitCost = UnitCostOf(work);
  const auto project = Find<ProjectVc>(work.PRCode);
  work.SpecFlag = IsHours(work) ? project->TimeSpecFlag : project->OtherSpecFlag;
}

void TakeMarkup(ProjTransVc &work) {
  const auto item = Find<ItemVc>(work.ArtCode);
  if (item && !item->MarkupPct.isBlank()) work.MarkupText = Field2Str(&item->MarkupPct, ftDec3).str() + "%";
  work.SpecFlag = Find<ProjectVc>(work.PRCode)->OtherSpecFlag;
}

m4val MarginOf(const ProjTransVc &work) { return work.Sum - M4ValRound(work.UnitCost * work.Qty, 2); }

void TakeOffDocument(ProjTransVc &work) {
  work.SourceNr = -1;
  const auto lowest = Find<ProjTransVc>(work.PRCode, work.SourceKind, work.ArtCode, work.SourceNr);
  work.SourceRow = static_cast<std::int16_t>(std::min<int>(lowest->SourceRow, 0) - 1);
}

std::span<const RegisterRules> ProjectWorkRules() {
  static const RegisterRules rules[] = {
      Rules<TimeSheetVc>{
          .afterInsert = EnterTime,
          .afterUpdate = [](TimeSheetVc &sheet, const TimeSheetVc &, Recid id) { EnterTime(sheet, id); },
          .afterImport = EnterImportedTime,
      },
      Rules<ProjTransVc>{
          .validate = ValidateWork,
          // If invoiced work were deleted, the next correction of its time sheet would create it again, and
          // it would be invoiced twice.
          .mayDelete = [](const ProjTransVc &work, bool show) { return MayDeleteUnless(IsInvoiced(work), show); },
          .defaults = BeginWork,
          .resetDuplicate = CopyWork,
      },
      WorkTyping(),
      CostWorkRules<ExpenseVc>(),
      CostWorkRules<PurchInvVc>(),
      GoodsWorkRules<ShipVc>(),
      GoodsWorkRules<StockOutVc>(),
  };
  return rules;
}
