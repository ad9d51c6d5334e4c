/*
 * Turns scroll commands into a new first line, updates the picture and passes the result to the
 * scroll bars. ScrollItem works out the wanted position and scrolls by pixels in reports and
 * forms, by lines in lists and by rows of the matrix in other windows. For pixels and rows,
 * ScrollTo limits the position and returns the real move, so that after a short one only the
 * uncovered part is painted. The position is kept in ControlState; UpdateScrollBars then shows it
 * on the desktop.
 */
#include "windows/window/scrolling.h"

#include "core/drawing.h"
#include "core/services.h"
#include "windows/frame/shell.h"
#include "windows/lists/lists.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/window/contents.h"
#include "windows/window/kinds.h"
#include "windows/window/layout.h"
#include "windows/window/windowrecord.h"

#include <algorithm>
#include <cstdlib>

namespace {

int MatrixBar(Window window) {
  const auto &matrices = WindowDefinition(window).matrices;
  return matrices.empty() ? -1 : matrices[0].scrollBar;
}

// The scroll range covers all rows that the record can have, so that the user can scroll to rows that he wants to add.
void MeasureMatrix(Window window) {
  ControlState &bar = ControlAt(window, MatrixBar(window));
  bar.count = MatrixMaxRows(window) - 1;
  bar.visible = VisibleMatrixRows(window);
}

// `count` is the number of the last line. If it is 99 and 10 lines are visible, the view starts at
// 90 at most and then shows 90 to 99. If all lines fit, the result is `least`.
std::int32_t LastFirst(const ControlState &bar) { return std::max(bar.count - bar.visible + 1, bar.least); }

void MovePicture(Window window, const Rect &area, int dy) {
  desktop->windows.surface(WindowAt(window).shown).scroll(BoxOf(area), dy);
}

void ScrollContentsTo(Window window, int item, std::int32_t first) {
  constexpr int shortMove = 12;
  const WindowContents &contents = ContentsOf(window);
  const int moved = ScrollTo(window, item, first);
  if (moved == 0) return;
  if (std::abs(moved) > shortMove || !contents.area || !contents.paintStrip) return InvalidateWindowRecord(window);
  const Rect area = contents.area(window);
  // Scrolling forward moves the picture up. In an area 300 pixels high, a move of 12 uncovers the
  // strip from 288 to 300, and a move of -12 the strip from 0 to 12.
  MovePicture(window, area, -moved);
  contents.paintStrip(window, moved < 0 ? 0 : area.height() - moved, std::abs(moved));
}

// The result can lie outside the range, for example below `least` after lineUp at the top.
// ScrollTo corrects this.
std::optional<std::int32_t> FirstAfter(const ControlState &bar, desk::ScrollStep how, int position, int step) {
  switch (how) {
  case desk::ScrollStep::lineUp: return bar.first - step;
  case desk::ScrollStep::lineDown: return bar.first + step;
  // Scrolls by one line less than a page, so that one line of the old page stays visible.
  case desk::ScrollStep::pageUp: return bar.first - bar.visible + step;
  case desk::ScrollStep::pageDown: return bar.first + bar.visible - step;
  // Positions of the bar count from 1, as UpdateScrollBars sets them, so position 1 means `least`.
  case desk::ScrollStep::thumb: return bar.least + position - 1;
  case desk::ScrollStep::top: return bar.least;
  case desk::ScrollStep::bottom: return LastFirst(bar);
  }
  return {};
}

void ScrollItem(Window window, int item, desk::ScrollStep how, int position) {
  constexpr int pixels = 12;
  const WindowType type = WindowTypeOf(window);
  const bool byPixels = type == wtReport || type == wtForm;
  // In these windows every scroll command moves the rows, whichever control it came from. Without
  // a matrix, the item is -1 and nothing happens.
  if (!byPixels && !IsList(window)) item = MatrixBar(window);
  if (item < 0) return;
  const auto first = FirstAfter(ControlAt(window, item), how, position, byPixels ? pixels : 1);
  if (byPixels) {
    ScrollContentsTo(window, item, *first);
  } else if (IsList(window)) {
    ScrollListTo(window, *first);
  } else {
    UnmarkMatrixRow(window);
    AmidTyping(window, [&] { ScrollMatrixTo(window, *first); });
  }
  UpdateScrollBars(window);
}

} // namespace

void ScrollView(Window window, desk::ControlId bar, desk::ScrollStep step, int position) {
  const auto &controls = WindowAt(window).controls;
  const auto item = std::ranges::find(controls, bar, &ControlState::control);
  if (item != controls.end()) ScrollItem(window, static_cast<int>(item - controls.begin()), step, position);
}

void ScrollWindowView(Window window, desk::ScrollStep step) {
  const auto &controls = WindowAt(window).controls;
  // No bar is given, so this takes the first item that has a control on the desktop.
  const auto item = std::ranges::find_if(controls, [](const ControlState &control) { return control.control != 0; });
  if (item != controls.end()) ScrollItem(window, static_cast<int>(item - controls.begin()), step, 0);
}

int ScrollTo(Window window, int item, std::int32_t first) {
  ControlState &bar = ControlAt(window, item);
  // LastFirst is never below `least`, as std::clamp requires. If the view is at 85 and can start
  // at 90 at most, a wish for 95 gives 90, and the function returns 5.
  const std::int32_t before = std::exchange(bar.first, std::clamp(first, bar.least, LastFirst(bar)));
  if (bar.first != before) shell.commandsChanged = true;
  return bar.first - before;
}

void ScrollMatrixTo(Window window, std::int32_t first) {
  const int item = MatrixBar(window);
  if (item < 0) return;
  // Must come before ScrollTo, which limits the position by this range.
  MeasureMatrix(window);
  const int moved = ScrollTo(window, item, first);
  if (moved == 0) return;
  if (std::abs(moved) > 1) return InvalidateWindowRecord(window);
  const Rect area = MatrixRect(window);
  MovePicture(window, InitRect(area.left, area.top + 1, area.right, area.bottom), -moved * matrixRowHeight);
  // `first` is already the new value. With 10 visible rows, a move from 4 to 5 uncovers row 14 at
  // the bottom, and a move from 5 to 4 uncovers row 4 at the top.
  DrawMatrixRow(window, ControlAt(window, item).first + (moved < 0 ? 0 : VisibleMatrixRows(window) - 1));
  const DrawOn port(window);
  DrawMatrixGrid(window);
}

void ScrollMatrixRowIntoView(Window window, int row) {
  // `last` is a distance, not a row number. If the view starts at 0 with 10 visible rows, it is 9;
  // row 12 then makes the view start at 3, with row 12 at its end.
  const int first = ControlAt(window, MatrixBar(window)).first, last = VisibleMatrixRows(window) - 1;
  if (row < first) ScrollMatrixTo(window, row);
  if (row > first + last) ScrollMatrixTo(window, row - last);
}

void UpdateScrollBars(Window window) {
  MeasureMatrix(window);
  // The bar gets the number of possible first lines, and the current one counted from 1. If
  // `least` is 0 and the last start is 90, that is 91 and, at the top, 1.
  for (const ControlState &bar : WindowAt(window).controls)
    if (bar.control) desktop->windows.setScroll(bar.control, LastFirst(bar) - bar.least + 1, bar.first - bar.least + 1);
}
