// Typing a time sheet. Enter repeats what the row above has, and short codes stand for a person's projects and items. An
// approved sheet is corrected as a posted transaction is (windows/records/corrections.h).
#include "classes/projects.h"
#include "classes/system.h"
#include "core/needs.h"
#include "core/services.h"
#include "ledger/money/rowsums.h"
#include "messages/Editing.h"
#include "messages/Projects.h"
#include "modules/projects/door.h"
#include "modules/projects/work.h"
#include "registers/EmplTypeVc.h"
#include "registers/ItemVc.h"
#include "registers/UserVc.h"
#include "windows/lists/choices.h"
#include "windows/records/corrections.h"
#include "windows/records/fields.h"

namespace {

using Row = TimeSheetVc::Row;

void ShowSums(Window window, TimeSheetVc &sheet, int = 0) {
  SumRows(sheet);
  InvalidateWindowRecord(window);
}

// ---- short codes ------------------------------------------------------------------------------------------------------

void TakeProject(Row &row) {
  const auto person = Find<UserVc>(row.EMCode);
  for (const UserVc::Row &own : person.rows())
    if (!own.Code.empty() && own.Code.view() == row.PRCode.view()) return void(row.PRCode = own.PRCode);
}

void TakeItem(Row &row) {
  const auto type = Find<EmplTypeVc>(Find<UserVc>(row.EMCode)->EmplType);
  for (const EmplTypeVc::Row &own : type.rows())
    if (!own.Code.empty() && own.Code.view() == row.ArtCode.view()) {
      row.ArtCode = own.ArtCode;
      break;
    }
  if (const auto item = Find<ItemVc>(row.ArtCode))
    row.PriceKind = item->ItemType == ItemKind::time ? ItemKind::time : 0;
  else if (!row.ArtCode.empty())
    desktop->machine.beep();
}

// The items of the person in the row for which it was opened.
void FillItemChoices(Window window, WithoutRecord &) {
  const Window sheet = WindowOwner(window);
  const int row = WindowClassOf(sheet) == TimeSheetClass ? WindowCurrentRow(sheet) : -1;
  std::vector<Choice> choices;
  if (row >= 0 && row < std::ssize(ShownRows<Row>(sheet))) {
    const auto type = Find<EmplTypeVc>(Find<UserVc>(ShownRows<Row>(sheet)[row].EMCode)->EmplType2);
    for (const EmplTypeVc::Row &own : type.rows())
      choices.push_back({own.ArtCode.str(), Find<ItemVc>(own.ArtCode)->Name.str()});
  }
  FillChoices(window, choices);
}

// ---- what was typed ---------------------------------------------------------------------------------------------------

void FieldStored(Window window, TimeSheetVc &sheet, FieldRef field, bool changed) {
  if (!changed || !field.isCell()) return;
  Row &row = RowsOf(sheet)[field.row];
  if (field == &Row::PRCode) TakeProject(row);
  if (field == &Row::ArtCode) TakeItem(row);
  ShowSums(window, sheet);
}

// The focus goes on as always.
bool RepeatRowAbove(Window window, TimeSheetVc &sheet, FieldRef cell) {
  const bool isOpen = MayEditField(window, cell.number, WindowRecordState(window), Editable::always, false);
  if (cell.row < 1 || cell.row >= std::ssize(RowsOf(sheet)) || !isOpen) return true;
  Row &row = RowsOf(sheet)[cell.row];
  const Row &above = RowsOf(sheet)[cell.row - 1];
  if (cell == &Row::RowDate && row.RowDate.empty()) row.RowDate = above.RowDate;
  if (cell == &Row::EMCode && row.EMCode.empty()) row.EMCode = above.EMCode;
  if (cell == &Row::PRCode && row.PRCode.empty()) row.PRCode = above.PRCode;
  if (cell == &Row::ArtCode && row.ArtCode.empty()) row.ArtCode = above.ArtCode, TakeItem(row);
  InvalidateWindowRecord(window);
  return true;
}

// ---- corrections ------------------------------------------------------------------------------------------------------

bool IsOpen(Window window, TimeSheetVc &, int = 0) {
  return WindowRecordState(window) == RecordState::newRecord || !Loaded<TimeSheetVc>(window).OKFlag;
}

bool MayEdit(Window window, TimeSheetVc &sheet, FieldRef field, bool show) {
  if (IsOpen(window, sheet)) return true;
  if (field.isCell() && IsAddedRow(window, field.row)) return MayAddToCorrection(window, show);
  if (show) ShowLangMessage(msg::FixedOnceStored);
  return false;
}

bool MayStrikeOut(Window window, TimeSheetVc &sheet, int row) {
  if (const auto work = WorkOfRow(WorkSource::timeSheet, sheet.SerNr, row); work && IsInvoiced(*work))
    return ShowLangMessage(msg::RowIsInvoiced), false;
  return MayStrikeOutRow(window, row);
}

void MenuItem(Window window, TimeSheetVc &sheet, int item) {
  constexpr int addDateRow = 1;
  const int row = item == addDateRow ? BeginCorrection(window) : -1;
  if (row < 0) return;
  RowsOf(sheet)[row].RowDate = Today();
  RowsOf(sheet)[row].EMCode = CurrentUserCode().view();
  FocusField(window, CellNumber(window, row, &Row::RowDate));
}

} // namespace

std::span<const WindowRules> TimeSheetWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<TimeSheetVc>{
          .windowClass = TimeSheetClass,
          .mayUseControl = [](Window window, TimeSheetVc &sheet, FieldRef) { return IsOpen(window, sheet); },
          .mayEditField = MayEdit,
          .mayInsertRow = IsOpen,
          .mayDeleteRow = IsOpen,
          .mayCloseRow = MayStrikeOut,
          .rowEnter = RepeatRowAbove,
          .fieldStored = FieldStored,
          .rowsChanged = ShowSums,
          .menuItem = MenuItem,
      },
      WindowRulesFor<WithoutRecord>{.windowClass = ActivityPickClass, .afterOpen = FillItemChoices},
  };
  return rules;
}
