#include "windows/records/focus.h"

#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/window/events.h"
#include "windows/window/kinds.h"
#include "windows/window/windowrecord.h"

namespace {

// The next field or cell, from `number` on, in which the user can type. Returns 0 if there is none.
int FindPlace(Window window, int number, int step) {
  for (const int last = LastFocusNumber(window); number >= 1 && number <= last; number += step)
    if (const auto place = InputPlaceAt(window, number); place && place->editable != Editable::never) return number;
  return 0;
}
bool FocusFrom(Window window, int number, int step) {
  while ((number = FindPlace(window, number, step)) != 0) {
    if (FocusField(window, number)) return true;
    number += step;
  }
  return false;
}

void FocusForward(Window window, int from) {
  if (!FocusFrom(window, from, +1)) FocusFrom(window, 1, +1);
}
void FocusBackward(Window window, int from) {
  if (!FocusFrom(window, from, -1)) FocusFrom(window, LastFilledNumber(window), -1);
}

// The field to which Enter moves the focus. The window's definition can name it (`linked`). Otherwise it is the next
// field that is not read-only.
int AfterEnter(Window window, int number) {
  const auto &fields = WindowDefinition(window).fields;
  const auto isField = [&](int place) { return place >= 1 && place <= static_cast<int>(fields.size()); };
  do {
    if (isField(number) && fields[number - 1].linked >= 0)
      if (const int next = FieldOfOffset(window, fields[number - 1].linked); next > 0) return next;
    number++;
  } while (isField(number) && fields[number - 1].editable == Editable::never);
  return number;
}

} // namespace

void MoveFocus(Window window, FocusMove move) {
  const int focus = WindowFocusField(window);
  const MatrixArea *matrix = MatrixOf(window);
  const bool inRows = matrix && focus >= matrix->firstCell;
  const int line = inRows ? matrix->cellsPerRow : 1;
  if (!CommitFieldEdit(window)) return;
  if (const int marked = MarkedMatrixRow(window); marked >= 0 && (move == FocusMove::first || move == FocusMove::next))
    return FocusForward(window, matrix->firstCell + marked * matrix->cellsPerRow);
  switch (move) {
  case FocusMove::first: return FocusForward(window, 1);
  case FocusMove::next: return FocusForward(window, focus + 1);
  case FocusMove::previous: return FocusBackward(window, focus - 1);
  case FocusMove::rowUp: // from the first row, the focus moves to the last field above the rows
    return FocusBackward(window, inRows && focus - line < matrix->firstCell ? matrix->firstCell - 1 : focus - line);
  case FocusMove::rowDown: return FocusForward(window, focus + line);
  case FocusMove::enter:
    if (AskRowEnter(window, focus)) FocusForward(window, AfterEnter(window, focus));
  }
}

bool HasPlaceAfterEnter(Window window) {
  return MatrixOf(window) || FindPlace(window, AfterEnter(window, WindowFocusField(window)), +1);
}
