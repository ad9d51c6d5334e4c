// How lists of records are drawn and scrolled.
#include "core/drawing.h"
#include "core/services.h"
#include "database/records/records.h"
#include "database/records/route.h"
#include "windows/frame/shell.h"
#include "windows/lists/listrows.h"
#include "windows/lists/lists.h"
#include "windows/records/fields.h"
#include "windows/records/values.h"
#include "windows/window/controls.h"
#include "windows/window/kinds.h"
#include "windows/window/layout.h"
#include "windows/window/scrolling.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool IsTick(const ListColumn &column, std::string_view text) {
  if (column.type == ftValue && column.length == ListColumn::ticked) return text != " ";
  return text == "\x12"; // status fields use this character for a tick
}

void DrawTick(const Rect &box, bool selected) {
  constexpr int tickIcon = 391, selectedTickIcon = 392;
  PortDrawIcon(selected ? selectedTickIcon : tickIcon, box.left + 6, (box.top + box.bottom) / 2);
}

void DrawRow(Window window, int visible) {
  const auto &rows = WindowAt(window).rows;
  const auto &columns = WindowDefinition(window).listColumns;
  const DrawOn port(window);
  const Rect area = ListRect(window);
  const int top = area.top + 1 + visible * listRowHeight, bottom = top + listRowHeight;
  const bool isThere = visible < static_cast<int>(rows.size()) && rows[visible].id != NoRecord;
  const bool selected = isThere && IsSelected(window, rows[visible].id);
  PortFillRect(InitRect(area.left, top, area.right - 1, bottom), selected ? Pen::highlight : Pen::white);
  for (int i = 0; isThere && i < static_cast<int>(columns.size()); i++) {
    const ColumnSpan span = ListColumnSpan(window, i);
    const Rect cell = InitRect(span.left, top, span.right - (columns[i].right ? ListColumn::afterFigures : 0), bottom);
    if (IsTick(columns[i], rows[visible].texts[i]))
      DrawTick(cell, selected);
    else
      DrawTextInBox(cell, rows[visible].texts[i], {.right = columns[i].right, .selected = selected});
  }
}

} // namespace

void DrawListRecord(Window window, Recid id) {
  const auto &rows = WindowAt(window).rows;
  const auto row = std::ranges::find(rows, id, &ListRow::id);
  if (id != NoRecord && row != rows.end()) DrawRow(window, static_cast<int>(row - rows.begin()));
}

void InvalidateListsOf(Register number) {
  for (Window window = 1; window <= LastWindow; window++)
    if (IsList(window) && WindowRegister(window) == number) InvalidateWindowRecord(window);
}

namespace {

// Remembers which rows of a list were read last, and when. A new window is painted several times within 200
// milliseconds, and a client should not ask its server for the same rows each time.
class LatestPage {
public:
  bool isStillNew(Window window) const {
    return IsClient() && isOf(window) && stores_ == storeCount && desktop->machine.milliseconds() < until_;
  }
  void note(Window window) {
    constexpr long milliseconds = 200;
    const ControlState &bar = ControlAt(window, ListScrollBar(window));
    window_ = window, order_ = OrderOf(window), first_ = bar.first, visible_ = bar.visible;
    stores_ = storeCount;
    until_ = desktop->machine.milliseconds() + milliseconds;
  }

private:
  bool isOf(Window window) const {
    const ListOrder order = OrderOf(window);
    return window == window_ && order.windowClass == order_.windowClass && order.key == order_.key &&
           order.descending == order_.descending && ControlAt(window, ListScrollBar(window)).first == first_ &&
           VisibleListRows(window) == visible_ && !WindowAt(window).rows.empty();
  }

  Window window_ = 0;
  ListOrder order_;
  std::int32_t first_ = 0;
  int visible_ = 0;
  std::uint32_t stores_ = 0;
  long until_ = 0;
} latestPage;

void ReadPage(Window window) {
  ControlState &bar = ControlAt(window, ListScrollBar(window));
  const ListOrder order = OrderOf(window);
  bar.count = CountRecordsByKey(WindowRegister(window), order.key);
  bar.visible = VisibleListRows(window);
  ScrollTo(window, ListScrollBar(window), bar.first);
  WindowAt(window).rows = ReadListRows(order, bar.first, bar.visible);
  latestPage.note(window);
}

} // namespace

void PaintListArea(Window window) {
  if (ListScrollBar(window) < 0) return;
  if (!IsIdle()) return InvalidateWindowRecord(window);
  if (!latestPage.isStillNew(window)) ReadPage(window);
  FollowSelection(window);
  for (int visible = 0; visible < VisibleListRows(window); visible++) DrawRow(window, visible);
}

void PaintListHeadings(Window window) {
  const auto &columns = WindowDefinition(window).listColumns;
  const ListColumn *sorted = SortColumn(window);
  const DrawOn port(window);
  for (int i = 0; i < static_cast<int>(columns.size()); i++) {
    const Rect box = HeadingRect(window, i);
    PortSetTextStyle({.bold = true, .transparent = true});
    PortDrawText(box.left + 2, box.bottom - 3, columns[i].heading);
    if (!columns[i].key.empty())
      PortFillRect(InitRect(box.left + 1, box.bottom - 1, box.right - 2, box.bottom),
                   &columns[i] == sorted ? Pen::highlight : Pen::edge);
  }
  PortSetTextStyle({});
  if (ListScrollBar(window) >= 0) DrawSunkenFrame(ListRect(window));
}

void UnderlineHeading(Window window, int column) {
  const ListColumn &heading = WindowDefinition(window).listColumns[column];
  if (heading.key.empty() || heading.mnemonicPosition < 1) return;
  const Rect box = HeadingRect(window, column);
  PortSetTextStyle({.bold = true, .transparent = true});
  const std::string_view text = heading.heading, before = text.substr(0, heading.mnemonicPosition - 1);
  const int left = box.left + 1 + PortTextWidth(before);
  PortFillRect(InitRect(left, box.bottom - 2, left + PortTextWidth(text.substr(before.size(), 1)), box.bottom - 1),
               Pen::black);
  PortSetTextStyle({});
}

void ScrollListTo(Window window, std::int32_t first) {
  const int item = ListScrollBar(window);
  if (item < 0) return;
  WindowRecord &record = WindowAt(window);
  const int moved = ScrollTo(window, item, first);
  if (moved == 0) return;
  if (std::abs(moved) > 1 || record.rows.empty() || !IsIdle()) {
    record.rows.clear();
    return InvalidateWindowRecord(window);
  }
  const int entered = moved > 0 ? static_cast<int>(record.rows.size()) - 1 : 0;
  if (moved > 0)
    std::ranges::rotate(record.rows, record.rows.begin() + 1);
  else
    std::ranges::rotate(record.rows, record.rows.end() - 1);
  record.rows[entered] = ReadListRows(OrderOf(window), ControlAt(window, item).first + entered, 1)[0];
  const Rect area = ListRect(window);
  desktop->windows.surface(record.shown)
      .scroll({area.left, area.top + 1, area.right - 1, area.bottom - 1}, -moved * listRowHeight);
  DrawRow(window, entered);
}

void ScrollPositionIntoView(Window window, std::int32_t position) {
  const ControlState &bar = ControlAt(window, ListScrollBar(window));
  if (position < bar.first) ScrollListTo(window, position);
  if (position >= bar.first + bar.visible) ScrollListTo(window, position - bar.visible + 1);
}
