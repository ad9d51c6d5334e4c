#include "windows/records/corrections.h"

#include "database/records/needs.h"
#include "messages/Editing.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"

#include <algorithm>

bool IsAddedRow(Window window, int row) { return row >= SavedMatrixRowCount(window); }

bool IsCorrected(Window window) {
  const int first = SavedMatrixRowCount(window);
  return first < MatrixRowCount(window) && MatrixRowKind(window, first) == correctionRow;
}

int BeginCorrection(Window window) {
  LockRecordForEdit(window);
  if (WindowRecordState(window) != RecordState::edit) return -1;
  // Below the rows that were stored before, adds a row with the user's name and the date.
  const int row = std::min(SavedMatrixRowCount(window), MatrixRowCount(window));
  if (!IsCorrected(window)) InsertMatrixRow(window, row, correctionRow);
  return row;
}

bool MayAddToCorrection(Window window, bool show) {
  if (IsCorrected(window)) return true;
  if (show) ShowLangMessage(msg::AddDateRow);
  return false;
}

bool MayStrikeOutRow(Window window, int row) {
  if (WindowRecordState(window) != RecordState::edit) {
    ShowLangMessage(msg::AddDateRow);
    return false;
  }
  if (!MayAddToCorrection(window, true)) return false;
  if (MatrixRowKind(window, row) != 1) {
    ShowLangMessage(msg::RowCannotBeStruckOut);
    return false;
  }
  return !IsAddedRow(window, row);
}
