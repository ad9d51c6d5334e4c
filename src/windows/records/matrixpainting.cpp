// How the rows of a record are drawn.
#include "core/drawing.h"
#include "windows/records/matrix.h"
#include "windows/records/values.h"
#include "windows/window/kinds.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"

namespace {

int FirstShownRow(Window window) { return ControlAt(window, MatrixOf(window)->scrollBar).first; }

void DrawSeparators(const Rect &line, const std::vector<const MatrixColumn *> &columns, Window window) {
  for (int i = 0; i < static_cast<int>(columns.size()); i++) {
    const int x = MatrixColumnSpan(window, columns, i).left - 3;
    const bool strong = i == 0 || columns[i]->type == ftLabel;
    PortFillRect(InitRect(x, line.top, x + 1, line.bottom), strong ? Pen::grey : Pen::edge);
  }
}

void DrawRowNumber(const Rect &box, int row, bool marked) {
  PortFillRect(box, marked ? Pen::highlight : Pen::lightGrey);
  PortSetTextStyle({.bold = true, .transparent = true, .inverse = marked});
  const str255 number = IntToText(row + 1);
  PortDrawTextUpTo(box.right - 3, box.top + 12, number);
  PortSetTextStyle({});
}

} // namespace

void DrawMatrixRow(Window window, int row) {
  if (!MatrixOf(window) || !IsPageShown(window, MatrixOf(window)->page)) return;
  const int visible = row - FirstShownRow(window);
  if (visible < 0 || visible >= VisibleMatrixRows(window)) return;
  const DrawOn port(window);
  const Rect line = MatrixRowRect(window, visible);
  const auto columns = MatrixColumns(window, MatrixRowKind(window, row));
  const bool marked = row == MarkedMatrixRow(window);
  PortFillRect(InitRect(line.left + 1, line.top, line.right - 1, line.bottom), marked ? Pen::highlight : Pen::white);
  const int firstColumn = columns.empty() ? line.right : MatrixColumnSpan(window, columns, 0).left - 3;
  DrawRowNumber(InitRect(line.left, line.top, firstColumn, line.bottom), row, marked);
  if (row >= MatrixRowCount(window)) return DrawSeparators(line, columns, window);

  const MatrixArea &matrix = *MatrixOf(window);
  for (int i = 0; i < static_cast<int>(columns.size()); i++) {
    const int number = matrix.firstCell + row * matrix.cellsPerRow + i;
    const auto place = InputPlaceAt(window, number);
    if (!place) continue;
    if (place->type == ftLabel) {
      PortSetTextStyle({.bold = true, .transparent = true, .inverse = marked});
      PortDrawText(place->box.left + 1, place->box.top + 12, columns[i]->heading);
      PortSetTextStyle({});
    } else {
      DrawPlace(window, *place, marked);
    }
  }
  DrawSeparators(line, columns, window);
  if (IsMatrixRowClosed(window, row))
    PortFillRect(InitRect(line.left + 1, line.bottom - 9, line.right - 1, line.bottom - 8), Pen::black);
}

void DrawMatrix(Window window) {
  if (!MatrixOf(window)) return;
  const int first = FirstShownRow(window);
  for (int visible = 0; visible < VisibleMatrixRows(window); visible++) DrawMatrixRow(window, first + visible);
}

void DrawMatrixGrid(Window window) {
  const Rect area = MatrixRect(window);
  for (int y = area.top + matrixRowHeight; y < area.bottom; y += matrixRowHeight)
    PortFillRect(InitRect(area.left, y, area.right, y + 1), Pen::edge);
}

void DrawMatrixHeadings(Window window) {
  const Rect area = MatrixRect(window);
  const auto columns = MatrixColumns(window, 1);
  PortSetTextStyle({.bold = true, .transparent = true});
  for (int i = 0; i < static_cast<int>(columns.size()); i++)
    if (const std::string &heading = columns[i]->heading; columns[i]->type != ftLabel && !heading.empty()) {
      // The heading of a column with numbers is aligned right, like the numbers.
      const ColumnSpan span = MatrixColumnSpan(window, columns, i);
      if (columns[i]->right)
        PortDrawTextUpTo(span.right, area.top - 5, heading);
      else
        PortDrawText(span.left + 2, area.top - 5, heading);
    }
  PortSetTextStyle({});
}
