// Lists of records. The program keeps only the rows on the screen and the ids of the selected records. All other rows
// are read when they are drawn.
//
// Positions count from 1 in the order of the key by which the list is sorted, in descending lists from the key's end.
#pragma once

#include "windows/window/window.h"

// ---- the order ------------------------------------------------------------------------------------------------------

const ListColumn *SortColumn(Window window);    // null: the list cannot be sorted
std::string WindowKeyName(Window window);       // the key by which the list is sorted
std::string SortColumnName(Window window);      // heading of the column
void ToggleListSort(Window window, int column); // for a click on the column's heading
// Scrolls to the first record at or after the text in the search line. Selects it if it begins with that text.
void SearchWindowByKey(Window window);
void LeaveSearchLine(Window window); // ends the search; arrow keys move in the list again

// ---- the selection --------------------------------------------------------------------------------------------------

std::vector<Recid> CopyBrowseSelection(Window window);
Recid FirstSelectedId(Window window);                      // NoRecord if nothing is selected
bool SingleSelectedId(Window window, Recid *id = nullptr); // false: nothing or a range is selected
bool HasListPosition(Window window);
bool IsSelected(Window window, Recid id);
bool AddToSelection(Window window, Recid id); // false: already selected, or the selection is full
void ClearListSelection(Window window);

void SetBrowseStart(Window window, std::int32_t position, Recid id); // selects one record
constexpr std::int32_t freshList = -2; // as position: the first record that is drawn gets selected
void ResetBrowseStart(Window window, std::int32_t position);

// Call it after the rows were read again, as other users may have added or deleted records. The selection stays on its
// record. If that was deleted, the record that is now in its place gets selected.
void FollowSelection(Window window);

void MoveListCursor(Window window, int step, bool extend);
void SelectListEnd(Window window, bool last); // selects the first or the last record
void ClickListRow(Window window, int y, bool extend);

// ---- drawing and scrolling --------------------------------------------------------------------------------------------

constexpr int listRowHeight = 16;

void InvalidateListsOf(Register number); // call it after a record of the register was stored or deleted
void PaintListArea(Window window);
void PaintListHeadings(Window window);
void DrawListRecord(Window window, Recid id);     // only if it is on the screen
void UnderlineHeading(Window window, int column); // marks the letter that sorts the list by this column
void ScrollListTo(Window window, std::int32_t first);
void ScrollPositionIntoView(Window window, std::int32_t position);
