// Calculates the positions of fields, controls and rows from the window's definition, its size and its current page. In
// definitions, negative coordinates count from the right or bottom edge.
#pragma once

#include "core/rect.h"
#include "windows/window/window.h"

Rect ClientRect(Window window);
Rect PageRect(Window window, int page);
Rect FieldBox(Window window, const FieldItem &field); // box of the value; the caption is on its left
Rect ControlRect(Window window, int item);
Rect MatrixRect(Window window); // area of the rows, without headings and scroll bar
Rect ListBoxRect(Window window);
desk::Point IconCentre(Window window, const IconItem &icon);
// Where the text starts on its base line. If the text is aligned right, where it ends.
desk::Point TextPoint(Window window, const TextItem &text);
Rect FrameRect(Window window, const GroupFrame &frame);

// The left and right edge of a column, either in the rows of a record or in a list.
struct ColumnSpan {
  int left = 0, right = 0;
};
// The columns that rows of this kind have on the current tab, from left to right.
std::vector<const MatrixColumn *> MatrixColumns(Window window, int kind);
ColumnSpan MatrixColumnSpan(Window window, const std::vector<const MatrixColumn *> &columns, int column);
Rect MatrixRowRect(Window window, int visibleRow);
Rect GridAround(Window window, const Rect &cell); // the cell with its grid lines
int VisibleMatrixRows(Window window);             // how many rows fit into the window

Rect ListRect(Window window); // area of a list's records, without headings; ends with a whole row
int ListScrollBar(Window window);
int VisibleListRows(Window window);
ColumnSpan ListColumnSpan(Window window, int column);
Rect HeadingRect(Window window, int column); // box of the heading's text

// While the user types, a text that is wider than the field or cell `box` gets a wider box. Returns this box.
Rect WidenedForEditor(Window window, const Rect &box, bool isCell, int textWidth);
