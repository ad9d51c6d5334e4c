// The columns that notes, projects, contracts, persons, assets, forms and payroll settings have in text files.
#include "database/records/importcounts.h"
#include "definitions/valuelists.h"
#include "exchange/text/layouts.h"
#include "exchange/text/references.h"
#include "ledger/money/totals.h"
#include "ledger/records/kept.h"
#include "registers/AccessVc.h"
#include "registers/AssetVc.h"
#include "registers/AttachedVc.h"
#include "registers/DeprModelVc.h"
#include "registers/DocVc.h"
#include "registers/InvSourceVc.h"
#include "registers/PersonVc.h"
#include "registers/ProjBudgetVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"
#include "registers/TimeSheetVc.h"
#include "values/ItemKind.h"

namespace {

// ---- records that name others by their id ---------------------------------------------------------------------------

str255 GiveNotedRecord(const AttachedVc &note, const void *, std::string_view) {
  return RecordReference(note.SourceReg, note.SourceId);
}
bool TakeNotedRecord(AttachedVc &note, void *, std::string_view, std::string_view text) {
  note.SourceId = FindReference(note.SourceReg, text);
  if (note.SourceId == NoRecord && !text.empty()) importCounts.notRead++; // the record of the note was not found
  return true;
}

// Whether `SourceNr` is a record id, and not the number of an order. Record ids are different in every database.
bool IsById(const InvSourceVc::Row &row) {
  return row.SourceReg == ProjTransVc::number || row.SourceReg == ProjBudgetVc::number;
}
str255 GiveSource(const InvSourceVc &, const void *data, std::string_view) {
  const auto &row = *static_cast<const InvSourceVc::Row *>(data);
  return IsById(row) ? RecordReference(row.SourceReg, row.SourceNr) : IntToText(row.SourceNr);
}
bool TakeSource(InvSourceVc &, void *data, std::string_view, std::string_view text) {
  auto &row = *static_cast<InvSourceVc::Row *>(data);
  if (!IsById(row)) return false;
  row.SourceNr = FindReference(row.SourceReg, text);
  return true;
}

// ---- contracts ------------------------------------------------------------------------------------------------------

void CompleteContract(ContractVc &contract) {
  if (contract.Total.isBlank()) SumTotals(contract);
}

// ---- assets ---------------------------------------------------------------------------------------------------------

// Assets of older versions have no rows, but one value with its depreciation models. These become the first row.
bool TakeFromOldAsset(AssetVc &asset, void *, std::string_view column, std::string_view text) {
  if (RowsOf(asset).empty()) AddRow(asset, {});
  AssetVc::Row &row = RowsOf(asset)[0];
  if (column == "NewVal") row.NewVal = M4ValRound(TextToM4Val(text), 2);
  if (column == "TransDate" && !text.empty()) row.TransDate = TextToDate(text);
  if (column == "Model1") row.Model1 = text;
  if (column == "Model2") row.Model2 = text;
  return true;
}

// ---- forms ----------------------------------------------------------------------------------------------------------

constexpr int fieldCodes = 101; // number of the value list with all fields that a form can print
constexpr int fieldElement = 4;

bool TakeFieldCode(DocVc &, void *data, std::string_view, std::string_view text) {
  auto &row = *static_cast<DocVc::Row *>(data);
  if (row.Kind == fieldElement && text.empty()) text = row.Text;
  row.FieldCode = ValueListCode(fieldCodes, text).code;
  return true;
}
// In old text files, the codes from 10 on are one lower than today.
bool TakeOldFieldCode(DocVc &form, void *data, std::string_view column, std::string_view text) {
  TakeFieldCode(form, data, column, text);
  if (auto &row = *static_cast<DocVc::Row *>(data); row.FieldCode > 9) row.FieldCode++;
  return true;
}

void OrderCorners(DocVc &form) {
  for (DocVc::Row &row : RowsOf(form)) {
    if (row.Left > row.Right) std::swap(row.Left, row.Right);
    if (row.Top > row.Bottom) std::swap(row.Top, row.Bottom);
  }
}

// ---- time sheets ----------------------------------------------------------------------------------------------------

// Time sheets of older versions have only hours, and no other items. So all their rows are marked as hours.
void CompleteOldTimeSheet(TimeSheetVc &sheet) {
  sheet.Status = sheet.OKFlag ? TickInLists : 0;
  for (TimeSheetVc::Row &row : RowsOf(sheet)) {
    row.RowKind = 1;
    row.PriceKind = ItemKind::time;
  }
}

} // namespace

std::span<const RecordLayout> OtherLayouts() {
  static const RecordLayout layouts[] = {
      Layout<AttachedVc>{.version = 1,
                         .current = true,
                         .header = "SourceReg ?SourceId Comment",
                         .rows = {{0, "Spec"}},
                         .take = TakeNotedRecord,
                         .give = GiveNotedRecord},
      Layout<InvSourceVc>{.version = 1, .current = true, .own = "SourceNr", .take = TakeSource, .give = GiveSource},
      Layout<ContractVc>{.version = 1, .current = true, .complete = CompleteContract},
      Layout<DeprModelVc>{.version = 1, .current = true, .header = "Code Name ModelKind Rate Decimals=2"},

      // ---- written by older versions
      Layout<AccessVc>{.version = 1, .header = "Code"},
      Layout<AssetVc>{
          .version = 1,
          .header =
              "Code Name ATClass EMCode Location SerialNr AcqDate Comment ?NewVal ?TransDate ListVal Qty InventDate "
              "?Model1 ?Model2 VECode VEName",
          .take = TakeFromOldAsset,
      },
      Layout<DocVc>{.version = 1, .own = "FieldCode", .take = TakeOldFieldCode, .complete = OrderCorners},
      Layout<DocVc>{.version = 2, .own = "FieldCode", .take = TakeFieldCode, .complete = OrderCorners},
      Layout<PersonVc>{
          .version = 1,
          .header = "PerCode Text1 Text2 / PerName DepCode MatrixRow MatrixCol PayType Objects PayRun PayAccount",
          .rows = {{0, "PayType PayRun Comment Sum RowDate"}},
      },
      Layout<ProjectVc>{
          .version = 1,
          .header = "Code CustCode Name InvLine1 InvLine2 InvLine3 CustName Closed NoInvoicing / "
                    "PRLeader LeaderName StartDate EndDate TimeInvMethod OtherInvMethod TimeSpecFlag InvFromDate "
                    "OtherSpecFlag InvRemark ShowCode ShowName ShowRemark ShowLines",
      },
      Layout<TimeSheetVc>{
          .version = 1,
          .header = "SerNr TransDate OKFlag Status Comment Sign TimeQty",
          .rows = {{0, "RowDate EMCode PRCode ArtCode Qty RowText Spare"}},
          .complete = CompleteOldTimeSheet,
      },
  };
  return layouts;
}
