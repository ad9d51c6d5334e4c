#include "windows/lists.h"

const ListColumn *SortColumn(Window) { return {}; }
std::string WindowKeyName(Window) { return {}; }
void ToggleListSort(Window, int) {}
std::vector<Recid> CopyBrowseSelection(Window) { return {}; }
Recid FirstSelectedId(Window) { return {}; }
bool SingleSelectedId(Window, Recid *) { return {}; }
bool HasListPosition(Window) { return {}; }
bool IsSelected(Window, Recid) { return {}; }
bool AddToSelection(Window, Recid) { return {}; }
void ClearListSelection(Window) {}
void SetBrowseStart(Window, std::int32_t, Recid) {}
void ResetBrowseStart(Window, std::int32_t) {}
void MoveListCursor(Window, int, bool) {}
void ClickListRow(Window, int, bool) {}
void PaintListArea(Window) {}
void PaintListHeadings(Window) {}
void ScrollListTo(Window, std::int32_t) {}
void ScrollPositionIntoView(Window, std::int32_t) {}
