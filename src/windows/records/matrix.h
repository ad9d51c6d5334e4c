// The rows of the record in a window: adds, deletes, marks and draws them.
//
// Rows are numbered from 0, whatever their kind is. The kind of a row, from 1, decides which columns it has.
#pragma once

#include "windows/window/window.h"

// ---- rows -----------------------------------------------------------------------------------------------------------

int MatrixRowCount(Window window);
int MatrixMaxRows(Window window);               // 0 if the window has no rows
int MatrixRowKind(Window window, int row);      // 1 if there is no such row
bool IsMatrixRowClosed(Window window, int row); // true if the row is struck out
bool IsMatrixRowFilled(Window window, int row); // true if a cell of the row has a value

// Inserts an empty row. The caller has to check first that the record has fewer rows than MatrixMaxRows.
void InsertMatrixRow(Window window, int row, int kind);
void DeleteMatrixRow(Window window, int row);  // the caller has to repaint
void GrowMatrixRows(Window window, int count); // adds empty rows until the record has `count` rows
// Deletes the empty rows at the end. Returns the first empty row among the remaining ones, or -1 if there is none.
int TrimMatrixRows(Window window);

// ---- the marked and the current row -------------------------------------------------------------------------------------
// The user marks a row to delete it or to insert one before it. The current row is the one that has the focus.

int MarkedMatrixRow(Window window); // -1 for none
void MarkMatrixRow(Window window, int row);
void UnmarkMatrixRow(Window window);
void ClickMatrixRow(Window window, int visibleRow); // marks the row and makes it the current one
// Calls `currentRowChanged` in WindowRules if another row becomes current, and with `force` always.
void SetCurrentMatrixRow(Window window, int row, bool force = false);

// ---- drawing ------------------------------------------------------------------------------------------------------------

constexpr int matrixRowHeight = 17;

void DrawMatrix(Window window); // the visible rows
void DrawMatrixRow(Window window, int row);
void DrawMatrixGrid(Window window);
void DrawMatrixHeadings(Window window);
