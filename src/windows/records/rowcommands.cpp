// Commands with which the user marks, inserts, deletes and strikes out rows.
#include "classes/frame.h"
#include "database/records/typedrows.h"
#include "output/jobqueue.h"
#include "windows/frame/commands.h"
#include "windows/jobs/navigators.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/records/typedfields.h"
#include "windows/window/contents.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"

#include <cstring>

namespace {

void RowsHaveChanged(Window window, int row) {
  SumUpShown(window);
  TellRowsChanged(window, row);
  InvalidateWindowRecord(window);
}

void StrikeOutRow(Window window, int row) {
  const MatrixArea &matrix = WindowDefinition(window).matrices[0];
  constexpr std::int16_t closed = 1;
  if (auto *flag = ValueAt(window, {.offset = matrix.closedOffset, .row = row}))
    std::memcpy(flag, &closed, sizeof closed);
}

} // namespace

void DeleteOrCloseRow(Window window, int row) {
  if (row < 0 || row >= MatrixRowCount(window) || !LockRecordForEdit(window)) return;
  // An empty row may always be deleted: the record cannot be stored as long as it has one.
  if (!IsMatrixRowFilled(window, row) || AskMayDeleteRow(window, row)) {
    EmptyRow(WindowRegister(window), WindowRecordBuffer(window), row, OpenedIn(window));
    DeleteMatrixRow(window, row);
    RowsHaveChanged(window, row);
    SetCurrentMatrixRow(window, row, true);
  } else if (AskMayCloseRow(window, row)) {
    StrikeOutRow(window, row);
    RowsHaveChanged(window, row);
  }
}

void InsertRowCommand(Window window, int row) {
  if (MatrixRowCount(window) >= MatrixMaxRows(window) || !AskMayInsertRow(window, row)) return;
  if (!LockRecordForEdit(window)) return;
  InsertMatrixRow(window, row, 1);
  SetCurrentMatrixRow(window, row, true);
}

void SelectFocusRow(Window window) {
  const int row = WindowCurrentRow(window);
  if (!HasEditor(window) || row < 0) return;
  if (!CommitFieldEdit(window)) return;
  MarkMatrixRow(window, row);
  SetCurrentMatrixRow(window, row);
}

void DeleteCommand(Window window) {
  switch (WindowClassOf(window)) {
  case JobListClass: RemoveQueuedJob(ListBoxSelection(window)); return FillNavigator(window);
  case ReportNavClass: RemoveFavourite(window); break;
  }
  if (const int row = MarkedMatrixRow(window); row >= 0) return DeleteOrCloseRow(window, row);
  if (!HasEditor(window)) return TellContents(ContentsOf(window).deleteSelected, window);
  if (BeginTyping(window)) EditorReplaceSelection(window, {});
}
