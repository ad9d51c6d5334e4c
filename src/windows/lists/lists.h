// Lists of records. A window has only the rows that are on the screen, and the ids of the selected records. Other rows
// are read when the user scrolls to them.
//
// The position of a record is its number in the sorted list. The first record has position 1, also in a descending
// list.
#pragma once

#include "windows/window/window.h"

// ---- the order ------------------------------------------------------------------------------------------------------

const ListColumn *SortColumn(Window window);    // null: the list cannot be sorted
std::string WindowKeyName(Window window);       // name of the index by which the list is sorted
std::string SortColumnName(Window window);      // heading of the column by which the list is sorted
void ToggleListSort(Window window, int column); // for a click on the column's heading
// Scrolls to the first record at or after the text in the search line. Selects it if it begins with that text.
void SearchWindowByKey(Window window);
void LeaveSearchLine(Window window); // ends the search; arrow keys move in the list again

// ---- the selection --------------------------------------------------------------------------------------------------

std::vector<Recid> CopyBrowseSelection(Window window);
Recid FirstSelectedId(Window window);                      // NoRecord if nothing is selected
bool SingleSelectedId(Window window, Recid *id = nullptr); // whether exactly one record is selected
bool HasListPosition(Window window);
bool IsSelected(Window window, Recid id);
bool AddToSelection(Window window, Recid id); // false: it was already selected, or the limit of 101 records is reached
void ClearListSelection(Window window);

void SetBrowseStart(Window window, std::int32_t position, Recid id); // selects one record
constexpr std::int32_t freshList = -2; // position for ResetBrowseStart: selects the first record that is drawn
void ResetBrowseStart(Window window, std::int32_t position);

// Call this after the list was read again. Finds the new position of the selected record. If the record was deleted,
// selects the next one.
void FollowSelection(Window window);

void MoveListCursor(Window window, int step, bool extend);
void SelectListEnd(Window window, bool last); // selects the first or the last record
void ClickListRow(Window window, int y, bool extend);

// ---- drawing and scrolling --------------------------------------------------------------------------------------------

constexpr int listRowHeight = 16;

void InvalidateListsOf(Register number); // repaints all lists of the register, after a record was stored or deleted
void PaintListArea(Window window);
void PaintListHeadings(Window window);
void DrawListRecord(Window window, Recid id);     // does nothing if the record is not on the screen
void UnderlineHeading(Window window, int column); // underlines a letter: the shortcut for sorting by this column
void ScrollListTo(Window window, std::int32_t first);
void ScrollPositionIntoView(Window window, std::int32_t position);
