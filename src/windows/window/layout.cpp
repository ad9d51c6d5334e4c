/*
 * Works out where the parts of a window lie, in pixels, from its definition and the present size
 * of its client area. No result is stored, so callers have to ask again after a change of size.
 * Negative positions count from the right or bottom edge. Fields, controls, texts, frames and
 * matrix rows are placed in a page; lists and icons are placed directly in the client area. Areas
 * with rows are cut to whole rows first, and cells, scroll bars and row counts are derived from
 * the cut area.
 */
#include "windows/window/layout.h"

#include "core/drawing.h"
#include "core/services.h"
#include "output/reportwindow.h"
#include "windows/lists/lists.h"
#include "windows/records/matrix.h"
#include "windows/window/kinds.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

constexpr int lineAboveBase = 12, lineHeight = 16;

// A page differs from the client area only in top and bottom, so x >= 0 is used as it is, but y >=
// 0 is added to the top. With area.right 600, x = -20 gives 582, and -2 is the right edge itself.
int PlaceX(int x, const Rect &area) { return x < 0 ? area.right + x + 2 : x; }
int PlaceY(int y, const Rect &area) { return y < 0 ? area.bottom + y : area.top + y; }
// Each edge is placed separately, so a box from 10 to -12 stretches with the window: it ends at
// 590 if area.right is 600, and at 790 if it is 800.
Rect PlaceRect(const Rect &rect, const Rect &area) {
  return InitRect(PlaceX(rect.left, area), PlaceY(rect.top, area), PlaceX(rect.right, area), PlaceY(rect.bottom, area));
}

// Reduces the height of the area, so that it ends with a whole row. `border` is the height of its border, in pixels.
Rect WithWholeRows(Rect rect, int rowHeight, int border) {
  // With height 105, rowHeight 20 and border 1, 5 rows fit and the new height is 101. An area
  // lower than its border gets no rows.
  const int rows = std::max(rect.height() - border, 0) / rowHeight;
  rect.bottom = static_cast<std::int16_t>(rect.top + rows * rowHeight + border);
  return rect;
}

int ColumnX(int x, const Rect &area) { return x < 0 ? area.right + x : area.left + x; }

} // namespace

Rect ClientRect(Window window) {
  return IsWindowOpen(window) ? RectOf(desktop->windows.client(WindowAt(window).shown)) : Rect{};
}

Rect PageRect(Window window, int page) {
  Rect rect = ClientRect(window);
  const auto &pages = WindowDefinition(window).pages;
  if (page < 0 || page >= static_cast<int>(pages.size())) return rect;
  // The top comes from the open window, the height from the definition; both lists use the same
  // page index. The top must be moved first, as the bottom is counted from it.
  rect.top = static_cast<std::int16_t>(rect.top + WindowAt(window).pages[page].top);
  if (!pages[page].toBottom) rect.bottom = static_cast<std::int16_t>(rect.top + pages[page].height);
  return rect;
}

Rect FieldBox(Window window, const FieldItem &field) {
  const Rect page = PageRect(window, field.page);
  // box.top is the base line of the text, and box.bottom is not used. A base line at 140 gives a
  // box from 128 to 144.
  const int top = PlaceY(field.box.top, page) - lineAboveBase;
  return InitRect(PlaceX(field.box.left, page), top, PlaceX(field.box.right, page), top + lineHeight);
}

Rect ControlRect(Window window, int item) {
  constexpr int formHead = 32;
  const WindowDesc &definition = WindowDefinition(window);
  if (item < 0 || item >= static_cast<int>(definition.controls.size())) return {};
  const ControlItem &control = definition.controls[item];
  Rect rect = PlaceRect(control.box, PageRect(window, control.page));
  const auto asHighAs = [&](const Rect &rows) { // includes the frame around the rows
    rect.top = rows.top - 1;
    rect.bottom = rows.bottom + 1;
  };
  // A scroll bar takes its height from the rows after they were cut, so that both end together;
  // its own top and bottom are replaced.
  if (!definition.matrices.empty() && definition.matrices[0].scrollBar == item) asHighAs(MatrixRect(window));
  if (!definition.listAreas.empty() && definition.listAreas[0].scrollBar == item) asHighAs(ListRect(window));
  if (definition.type == wtReport) asHighAs(ReportArea(window));
  if (definition.type == wtForm && item == 0) rect.top += formHead;
  return rect;
}

Rect MatrixRect(Window window) {
  const MatrixArea *matrix = MatrixOf(window);
  return matrix ? WithWholeRows(PlaceRect(matrix->box, PageRect(window, matrix->page)), matrixRowHeight, 1) : Rect{};
}

Rect ListBoxRect(Window window) { return PlaceRect(WindowDefinition(window).listBox, PageRect(window, 0)); }

desk::Point IconCentre(Window window, const IconItem &icon) {
  const Rect client = ClientRect(window);
  return {icon.x < 0 ? client.right + icon.x : icon.x, icon.y < 0 ? client.bottom + icon.y : icon.y};
}

desk::Point TextPoint(Window window, const TextItem &text) {
  const Rect page = PageRect(window, text.page);
  return {PlaceX(text.x, page), PlaceY(text.y, page)};
}

Rect FrameRect(Window window, const GroupFrame &frame) { return PlaceRect(frame.box, PageRect(window, frame.page)); }

// ---- rows -----------------------------------------------------------------------------------------------------------

std::vector<const MatrixColumn *> MatrixColumns(Window window, int kind) {
  std::vector<const MatrixColumn *> columns;
  // Tab 0 means that the column is on every tab. The result keeps the order of the definition, but
  // its indexes differ from those in the definition if columns are left out.
  for (const MatrixColumn &column : WindowDefinition(window).columns)
    if (column.rowKind == kind && (column.tab == 0 || column.tab == WindowAt(window).tab)) columns.push_back(&column);
  return columns;
}

ColumnSpan MatrixColumnSpan(Window window, const std::vector<const MatrixColumn *> &columns, int column) {
  const Rect area = MatrixRect(window);
  const bool last = column + 1 >= static_cast<int>(columns.size());
  // A column ends where the next one in `columns` begins. With area.left 10 and columns at 0 and
  // 80, the first spans 13 to 88.
  return {ColumnX(columns[column]->x, area) + 3, last ? area.right - 1 : ColumnX(columns[column + 1]->x, area) - 2};
}

Rect MatrixRowRect(Window window, int visibleRow) {
  const Rect area = MatrixRect(window);
  // `visibleRow` counts from the top of the area, whatever row is scrolled there. One pixel above
  // each row is left for the grid line.
  const int top = area.top + visibleRow * matrixRowHeight;
  return InitRect(area.left, top + 1, area.right, top + matrixRowHeight);
}

Rect GridAround(Window window, const Rect &cell) {
  const Rect area = MatrixRect(window);
  // Above the first row there is no grid line: the frame around the rows is used instead, which is one pixel higher.
  const int top = cell.top - 1 == area.top ? area.top - 1 : cell.top - 1;
  // Undoes the insets of MatrixColumnSpan: a cell from 13 to 88 gives 10 to 91. The last column
  // would pass the edge of the area, so it is limited.
  return InitRect(cell.left - 3, top, std::min<int>(cell.right + 3, area.right), cell.bottom + 1);
}

int VisibleMatrixRows(Window window) {
  return MatrixOf(window) ? (MatrixRect(window).height() - 1) / matrixRowHeight : 0;
}

// ---- lists ------------------------------------------------------------------------------------------------------------

Rect ListRect(Window window) {
  const auto &areas = WindowDefinition(window).listAreas;
  return areas.empty() ? Rect{} : WithWholeRows(PlaceRect(areas[0].box, ClientRect(window)), listRowHeight, 2);
}

int ListScrollBar(Window window) {
  const auto &areas = WindowDefinition(window).listAreas;
  return areas.empty() ? -1 : areas[0].scrollBar;
}

// The 2 is the border that ListRect has added. Without a list the height is 0, and max keeps the
// result at 0.
int VisibleListRows(Window window) { return std::max(ListRect(window).height() - 2, 0) / listRowHeight; }

ColumnSpan ListColumnSpan(Window window, int column) {
  const Rect area = ListRect(window);
  const auto &columns = WindowDefinition(window).listColumns;
  const bool last = column + 1 >= static_cast<int>(columns.size());
  return {ColumnX(columns[column].x, area), last ? area.right - 2 : ColumnX(columns[column + 1].x, area) - 1};
}

Rect HeadingRect(Window window, int column) {
  const Rect area = ListRect(window);
  const ListColumn &heading = WindowDefinition(window).listColumns[column];
  // The text functions below take no window, so the port has to be opened first. The width is
  // measured in bold, and then the style is reset.
  const DrawOn port(window);
  PortSetTextStyle({.bold = true});
  const int left = ColumnX(heading.headingX, area), width = PortTextWidth(heading.heading);
  PortSetTextStyle({});
  return InitRect(left - 2, area.top - 17, left + width + 2, area.top - 1);
}

// ---- the editor -------------------------------------------------------------------------------------------------------

Rect WidenedForEditor(Window window, const Rect &box, bool isCell, int textWidth) {
  constexpr int margin = 4;
  const Rect area = isCell ? MatrixRect(window) : ClientRect(window);
  // A field grows only to the right, as its caption is on the left. A cell may also cover the cells on its left.
  const int room = isCell ? area.width() : std::max<int>(area.right - margin - box.left, box.width());
  // If a field at 250 to 290 needs 104 pixels and the client area ends at 300, it gets 46 and ends
  // at 296.
  const int width = std::min(std::max(box.width(), textWidth + margin), room);
  // A cell at 250 to 290 in an area from 0 to 300 moves left to 196 for the same width. As `room`
  // limits the width to that of the area, the clamp's upper bound is not below its lower one.
  const int left = isCell ? std::clamp<int>(box.left, area.left, area.right - width) : box.left;
  return InitRect(left, box.top, left + width, box.bottom);
}
