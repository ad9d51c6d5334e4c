// The rows of the record in a window: adding, taking away and marking them, and how they are drawn.
//
// Rows are counted from 0 over the whole record. They have kinds, from 1, which decide what columns they have.
#pragma once

#include "windows/window/window.h"

// ---- rows -----------------------------------------------------------------------------------------------------------

int MatrixRowCount(Window window);
int MatrixMaxRows(Window window);               // 0 without rows in the window
int MatrixRowKind(Window window, int row);      // 1 also for a row that is not there
bool IsMatrixRowClosed(Window window, int row); // struck out
bool IsMatrixRowFilled(Window window, int row); // something is entered in it

// A cleared one; whether the window has room for it is up to the caller.
void InsertMatrixRow(Window window, int row, int kind);
void DeleteMatrixRow(Window window, int row);  // the caller repaints
void GrowMatrixRows(Window window, int count); // adds cleared rows of kind 1 up to so many
// Takes empty rows off the end. The answer is the first empty row among the others, -1 when there is none.
int TrimMatrixRows(Window window);

// ---- the marked and the current row -------------------------------------------------------------------------------------
// The user marks a row to delete it or to insert one before it. The current row is that of the focus.

int MarkedMatrixRow(Window window); // -1 for none
void MarkMatrixRow(Window window, int row);
void UnmarkMatrixRow(Window window);
void ClickMatrixRow(Window window, int visibleRow); // marks it and makes it current
// Tells the rules when it changes, or with `force` in any case.
void SetCurrentMatrixRow(Window window, int row, bool force = false);

// ---- drawing ------------------------------------------------------------------------------------------------------------

constexpr int matrixRowHeight = 17;

void DrawMatrix(Window window); // its rows, as many as there is room for
void DrawMatrixRow(Window window, int row);
void DrawMatrixGrid(Window window);
void DrawMatrixHeadings(Window window);
