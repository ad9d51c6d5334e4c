// Where things lie in a window, worked out from its definition, its size and the page that it shows. In definitions
// places below zero count from the far edge.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

Rect ClientRect(Window window);
Rect PageRect(Window window, int page);
Rect FieldBox(Window window, const FieldItem &field); // of the value; its caption stands to the left
Rect ControlRect(Window window, int item);
Rect MatrixRect(Window window); // whole rows, without headings and scroll bar
Rect ListBoxRect(Window window);
desk::Point IconCentre(Window window, const IconItem &icon);
desk::Point TextPoint(Window window, const TextItem &text); // of its base line: the start, or the end
Rect FrameRect(Window window, const GroupFrame &frame);

// A column of a matrix or list: from its x to where the next one begins.
struct ColumnSpan {
  int left = 0, right = 0;
};
// The columns that the current tab shows for a kind of row, in the order of the cells.
std::vector<const MatrixColumn *> MatrixColumns(Window window, int kind);
ColumnSpan MatrixColumnSpan(Window window, const std::vector<const MatrixColumn *> &columns, int column);
Rect MatrixRowRect(Window window, int visibleRow);
Rect GridAround(Window window, const Rect &cell); // the lines on its four sides
int VisibleMatrixRows(Window window);             // the last one may be cut

Rect ListRect(Window window); // of the records, whole rows
int ListScrollBar(Window window);
int VisibleListRows(Window window);
ColumnSpan ListColumnSpan(Window window, int column);
Rect HeadingRect(Window window, int column); // of its text, above the rows

// The place of an editor that needs more room than its field has.
Rect WidenedForEditor(Window window, const Rect &box, bool isCell, int textWidth);
