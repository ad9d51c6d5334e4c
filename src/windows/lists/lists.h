// Lists of records. Only the rows on the screen and the ids of the selected ones are kept; everything else is read when
// it is drawn.
//
// A position counts from 1 in the key that the list is sorted by, in descending lists from the key's end.
#pragma once

#include "windows/window/window.h"

// ---- the order ------------------------------------------------------------------------------------------------------

const ListColumn *SortColumn(Window window);    // null: it cannot be sorted
std::string WindowKeyName(Window window);       // that it is sorted by
std::string SortColumnName(Window window);      // as its heading calls it
void ToggleListSort(Window window, int column); // a click on the heading
// Selects the first record at or after what was typed into the search line.
void SearchWindowByKey(Window window);
void LeaveSearchLine(Window window); // the list has the input again

// ---- the selection --------------------------------------------------------------------------------------------------

std::vector<Recid> CopyBrowseSelection(Window window);
Recid FirstSelectedId(Window window);                      // -1 for none
bool SingleSelectedId(Window window, Recid *id = nullptr); // false: none is selected, or a range
bool HasListPosition(Window window);
bool IsSelected(Window window, Recid id);
bool AddToSelection(Window window, Recid id); // false: it is there, or the selection is full
void ClearListSelection(Window window);

void SetBrowseStart(Window window, std::int32_t position, Recid id); // selects one record
constexpr std::int32_t freshList = -2; // the first record that is drawn becomes the selected one
void ResetBrowseStart(Window window, std::int32_t position);

// After the rows were read anew, while records come and go: the selection stays on its record, or goes to the one that
// took its place.
void FollowSelection(Window window);

void MoveListCursor(Window window, int step, bool extend);
void SelectListEnd(Window window, bool last); // the first or the last record
void ClickListRow(Window window, int y, bool extend);

// ---- drawing and scrolling --------------------------------------------------------------------------------------------

constexpr int listRowHeight = 16;

void InvalidateListsOf(Register number); // a record of it was stored or deleted
void PaintListArea(Window window);
void PaintListHeadings(Window window);
void DrawListRecord(Window window, Recid id);     // when it is on the screen
void UnderlineHeading(Window window, int column); // the letter that sorts by it
void ScrollListTo(Window window, std::int32_t first);
void ScrollPositionIntoView(Window window, std::int32_t position);
