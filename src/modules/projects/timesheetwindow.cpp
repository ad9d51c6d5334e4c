// What happens while the user types a time sheet. The Enter key copies a value from the row above, and a person can
// have short codes for his projects and items. An approved time sheet is corrected in the same way as a posted
// transaction (windows/records/corrections.h).
#include "classes/projects.h"
#include "classes/system.h"
#include "core/needs.h"
#include "core/services.h"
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
#include "windows/records/typedfields.h"
#include "windows/records/typing.h"

namespace {

using Row = TimeSheetVc::Row;

// ---- short codes ------------------------------------------------------------------------------------------------------
// Short codes are only replaced when a user types them in this window. Other programs send full codes, which may look
// like short codes.

template <class Own, class Code>
void ExpandCode(Window window, std::span<const Own> codes, Code Own::*column, Code &typed) {
  if (IsChosen(window)) return;
  const auto own = std::ranges::find_if(
      codes, [&](const Own &known) { return !known.Code.empty() && known.Code.view() == typed.view(); });
  if (own != codes.end()) typed = (*own).*column;
}

void ProjectTyped(Window window, Row &row) {
  const auto person = Find<UserVc>(row.EMCode);
  ExpandCode<UserVc::Row>(window, person.rows(), &UserVc::Row::PRCode, row.PRCode);
  InvalidateWindowRecord(window);
}

void ItemTyped(Window window, Row &row, FieldRef cell) {
  const auto type = Find<EmplTypeVc>(Find<UserVc>(row.EMCode)->EmplType);
  ExpandCode<EmplTypeVc::Row>(window, type.rows(), &EmplTypeVc::Row::ArtCode, row.ArtCode);
  if (!row.ArtCode.empty() && !Exists<ItemVc>(row.ArtCode)) desktop->machine.beep();
  FollowAgain(window, cell);
}

// Lists the items that the person in the current row of the time sheet can use.
void FillItemChoices(Window window, WithoutRecord &) {
  const Window sheet = WindowOwner(window);
  const int row = WindowClassOf(sheet) == TimeSheetClass ? WindowCurrentRow(sheet) : -1;
  std::vector<Choice> choices;
  if (row >= 0 && row < std::ssize(ShownRows<Row>(sheet))) {
    const auto person = Find<UserVc>(ShownRows<Row>(sheet)[row].EMCode);
    const auto type = Find<EmplTypeVc>(person->EmplType2.empty() ? person->EmplType : person->EmplType2);
    for (const EmplTypeVc::Row &own : type.rows())
      choices.push_back({own.ArtCode.str(), Find<ItemVc>(own.ArtCode)->Name.str()});
  }
  FillChoices(window, choices);
}

// ---- what was typed ---------------------------------------------------------------------------------------------------

void FieldStored(Window window, const TimeSheetVc &, FieldRef field, bool changed) {
  if (!changed || !field.isCell()) return;
  Row &row = ShownRows<Row>(window)[field.row];
  if (field == &Row::PRCode) ProjectTyped(window, row);
  if (field == &Row::ArtCode) ItemTyped(window, row, field);
}

// Enter fills an empty cell with the value from the row above. Returns true, so that the focus then moves on as usual.
bool RepeatRowAbove(Window window, TimeSheetVc &sheet, FieldRef cell) {
  const bool isOpen = MayEditField(window, cell.number, WindowRecordState(window), Editable::always, false);
  if (cell.row < 1 || cell.row >= std::ssize(RowsOf(sheet)) || !isOpen) return true;
  Row &row = RowsOf(sheet)[cell.row];
  const Row &above = RowsOf(sheet)[cell.row - 1];
  if (cell == &Row::RowDate && row.RowDate.empty()) row.RowDate = above.RowDate;
  if (cell == &Row::EMCode && row.EMCode.empty()) row.EMCode = above.EMCode;
  if (cell == &Row::PRCode && row.PRCode.empty()) row.PRCode = above.PRCode;
  if (cell == &Row::ArtCode && row.ArtCode.empty()) row.ArtCode = above.ArtCode, ItemTyped(window, row, cell);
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
          .mayUseControl = [](Window window, TimeSheetVc &sheet,
                              FieldRef control) { return MayEdit(window, sheet, control, true); },
          .mayEditField = MayEdit,
          .mayInsertRow = IsOpen,
          .mayDeleteRow = IsOpen,
          .mayCloseRow = MayStrikeOut,
          .rowEnter = RepeatRowAbove,
          .fieldStored = FieldStored,
          .menuItem = MenuItem,
      },
      WindowRulesFor<WithoutRecord>{.windowClass = ActivityPickClass, .afterOpen = FillItemChoices},
  };
  return rules;
}
