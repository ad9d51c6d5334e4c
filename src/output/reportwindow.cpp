/*
 * Keeps a report or a printed document for a window in `windows` and paints, scrolls, searches and
 * clicks it from there. WindowMedium writes a report: start() makes the entry, the header and body
 * calls add items at a growing height, and end() lays the body out for the window's width and
 * shows it. Documents take another path: OpenDocumentWindow, AddDocumentPage, AddToDocument, then
 * ShowDocument. `written` names the window whose report is still growing. It is 0 between reports,
 * and also after the user has closed that window, so that the rest of the output goes nowhere.
 */
#include "output/reportwindow.h"

#include "core/drawing.h"
#include "core/needs.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "messages/Reports.h"
#include "output/medium.h"
#include "output/needs.h"
#include "output/reportview.h"
#include "output/runs.h"
#include "output/writer.h"

#include <map>

namespace {

constexpr int leftMargin = 10, rightMargin = 26, topMargin = 20;
constexpr int scrollBarWidth = 15, footHeight = 21; // parts of the window that the report leaves free
constexpr int footRoom = 50;                        // pixels below the last line of a report
constexpr int pageGap = 40;                         // pixels between the pages of a document
constexpr int lineAbove = 12, lineBelow = 3;        // how far a text reaches above and below its base line
constexpr int headLineHeight = 15, headRoom = 7, emptyHead = 30;

// A text, line or picture of a printed document, which is shown in a window before it is printed.
struct Drawing {
  FormBox box;
  std::function<void(const FormBox &box)> draw;
};

struct ReportWindow {
  ReportView head, body;
  // A document fills this list and leaves `head` and `body` empty; a report does the opposite.
  // Painting and scrolling handle both without asking which it is.
  std::vector<Drawing> document;
  int pageTop = 0, bottom = 0; // top of the last page, and end of the document
  int headHeight = emptyHead;
  ColumnLayout columns;
};
std::map<int, ReportWindow> windows;
int written = 0; // the window that a report is being written to

// Returns the report in this window. If the user has closed the window while its report is being written, returns an
// empty report that is never shown.
ReportWindow &At(int window) {
  static ReportWindow nowhere;
  const auto found = windows.find(window);
  // `nowhere` is emptied on each such call, so output for a closed window does not pile up and
  // cannot reach the limit on items. A reference to it loses its contents at the next call of this
  // kind.
  return found == windows.end() ? nowhere = {} : found->second;
}

desk::Box Client(int window) { return desktop->windows.client(WindowOnDesktop(window)); }
int UsableWidth(int window) { return std::max(Client(window).width() - leftMargin - rightMargin, 0); }

// ---- painting -------------------------------------------------------------------------------------------------------

struct Extent {
  int left, right;
};
// Measures in the current port and text style, so the caller must set both first. The result is in
// window coordinates across, with the left margin included.
Extent ExtentOf(const ReportWindow &report, const ReportView &view, const ReportView::Item &item) {
  const int x = leftMargin + report.columns.x(item.column), width = PortTextWidth(view.textOf(item));
  return item.right ? Extent{x - width, x} : Extent{x, x + width};
}

void DrawText(const ReportWindow &report, const ReportView &view, const ReportView::Item &item, int baseline) {
  const auto [left, right] = ExtentOf(report, view, item);
  item.right ? PortDrawTextUpTo(right, baseline, view.textOf(item)) : PortDrawText(left, baseline, view.textOf(item));
  if (!item.struck) return;
  PortMoveTo(left, baseline - 4);
  PortLineToColor(right, baseline - 4, true);
}

void DrawRule(const ReportWindow &report, const ReportView::Item &item, int y) {
  PortPenKind(item.pen);
  PortMoveTo(leftMargin + report.columns.x(item.column), y);
  PortLineTo(leftMargin + report.columns.x(item.lastColumn), y);
}

// Paints a strip of the report area: `height` pixels, from `top` on.
void PaintBody(int window, int top, int height) {
  const ReportWindow &report = At(window);
  const Rect area = ReportArea(window);
  const int scrolled = ReportTop(window), selected = ReportWindowSpec(window).SelItem;
  const DrawOn port(window);
  const Rect strip =
      InitRect(area.left, area.top + top, area.right, std::min<int>(area.top + top + height, area.bottom));
  const PortClip before = PortClipToRect(strip);
  PortFillRect(strip, Pen::white);
  // A text reaches 3 pixels below its base line, so the search starts that much higher. With the
  // report scrolled by 200 and a strip at the top of the area, it asks for items from 200 - 20 - 3
  // = 177 on.
  for (const ReportView::Item &item : report.body.from(top + scrolled - topMargin - lineBelow)) {
    const int y = item.y - scrolled + area.top + topMargin;
    if (y - lineAbove >= strip.bottom) break;
    if (item.pen) {
      DrawRule(report, item, y - 8);
      continue;
    }
    // An item is identified by its index in the body. The subtraction works because from() returns
    // a part of the same array that items() shows. -1 matches no item.
    const bool isSelected = &item - report.body.items().data() == selected;
    PortSetTextStyle({.transparent = !isSelected, .inverse = isSelected});
    DrawText(report, report.body, item, y);
  }
  // Every part of the document is drawn on each call, and the clip keeps it inside the strip. The
  // boxes are measured from the top of the area, without `topMargin`.
  for (const auto &[box, draw] : report.document) draw(box.moved(area.left, area.top - scrolled));
  PortRestoreClip(before);
}

void ScrollTo(int window, std::int32_t top) {
  const ReportWindow &report = At(window);
  ScrollReport(window, top, ReportArea(window).height(), std::max(report.body.height(), report.bottom) + footRoom);
}

// The columns come first, since the body is laid out with them. Texts that no longer fit side by
// side move others down, which changes the height, so the scroll range is set again at the end.
void LayOut(int window) {
  ReportWindow &report = At(window);
  report.columns = ReportColumnLayout(ReportWindowSpec(window), UsableWidth(window));
  const DrawOn port(window);
  PortSetTextStyle({});
  report.body.layOut(report.columns, PortTextWidth);
  ScrollTo(window, ReportTop(window));
}

void Select(int window, int item) {
  ReportWindowSpec(window).SelItem = item;
  PaintReport(window);
}

} // namespace

// ---- called by windows/ ---------------------------------------------------------------------------------------------

Rect ReportArea(int window) {
  const desk::Box client = Client(window);
  return InitRect(0, At(window).headHeight, client.right - scrollBarWidth, client.bottom - footHeight);
}

void ReportResized(int window) {
  // A report that is still being written is left alone: end() lays it out with the size that the
  // window has by then.
  if (window != written) LayOut(window);
}

void PaintReportHead(int window) {
  const ReportWindow &report = At(window);
  const Rect area = ReportArea(window);
  const int right = area.right + 16;
  const DrawOn port(window);
  PortFillRect(InitRect(0, 0, right, area.top), Pen::white);
  PortSetTextStyle({.bold = true, .transparent = true});
  // The head is never laid out, so its items stay where putHead placed them. One header line is
  // stored at 15 and drawn at 12; the area then begins at 22, with the double line at 18 and 21.
  for (const ReportView::Item &item : report.head.items()) DrawText(report, report.head, item, item.y - 3);
  PortPenKind(Pen::black);
  const auto line = [](int x1, int y1, int x2, int y2) {
    PortMoveTo(x1, y1);
    PortLineTo(x2, y2);
  };
  line(0, area.top - 4, right, area.top - 4);
  line(0, area.top - 1, right, area.top - 1);
  line(0, area.bottom, right, area.bottom);
  line(area.right, area.top, area.right, area.bottom);
}

void PaintReport(int window) { PaintBody(window, 0, ReportArea(window).height()); }
void PaintReportStrip(int window, int top, int height) { PaintBody(window, top, height); }

void ForgetReport(int window) {
  windows.erase(window);
  if (window != written) return;
  written = 0;
  // Tells the body of the report to stop. As `written` is already 0, end() then leaves without
  // laying anything out.
  userBreak = true;
  ShowLangMessage(msg::ReportWindowClosed);
}

void FindInReport(int window) {
  const ReportView &body = At(window).body;
  RcVc &spec = ReportWindowSpec(window);
  const int found = body.find(spec.FindText, spec.SelItem);
  if (found < 0)
    desktop->machine.beep();
  else
    ScrollTo(window, body.items()[found].y);
  // When nothing was found this selects -1, so that the next search starts again at the first
  // item. Scrolling comes before it because the painting uses the new position.
  Select(window, found);
}

bool ClickReport(int window, int x, int y, bool open) {
  const ReportWindow &report = At(window);
  const Rect area = ReportArea(window);
  if (x < area.left || x >= area.right || y < area.top || y >= area.bottom) return false;
  const int clicked = y - area.top + ReportTop(window) - topMargin; // pixels from the top of the report
  const DrawOn port(window);
  PortSetTextStyle({});
  for (const ReportView::Item &item : report.body.from(clicked - lineBelow)) {
    if (item.y > clicked + lineAbove) break;
    const auto [left, right] = ExtentOf(report, report.body, item);
    // from() may begin up to 4 pixels too early, hence the second check of the height. A text with
    // its base line at 100 is hit by clicks from 88 to 103.
    if (item.pen || item.y < clicked - lineBelow || x < left || x >= right) continue;
    // The item and its text are copied, so that they stay valid if opening the link changes the
    // contents of this window.
    const ReportView::Item hit = item;
    const str255 text = report.body.textOf(item);
    Select(window, static_cast<int>(&item - report.body.items().data()));
    if (open && hit.linkKind) ReportDrillDown(window, hit.linkKind, text, hit.link);
    return true;
  }
  return false;
}

// ---- documents ------------------------------------------------------------------------------------------------------

int OpenDocumentWindow(std::string_view title) {
  const int window = OpenReportWindow(title, currentRun);
  // Without a header the area begins at the top of the window. If no window was free, nothing is
  // stored, and parts added to window 0 are dropped.
  if (window) windows[window] = {.headHeight = 0};
  return window;
}

void AddDocumentPage(int window) {
  ReportWindow &report = At(window);
  // The first page stays at 0. If the parts so far end at 800, the next page begins at 840;
  // calling this twice without adding a part in between gives the same place.
  if (!report.document.empty()) report.pageTop = report.bottom + pageGap;
}

void AddToDocument(int window, const FormBox &box, std::function<void(const FormBox &box)> draw) {
  ReportWindow &report = At(window);
  const FormBox place = box.moved(0, report.pageTop);
  report.document.push_back({place, std::move(draw)});
  report.bottom = std::max(report.bottom, place.pixels().bottom);
}

void ShowDocument(int window) {
  ScrollTo(window, 0);
  ReportWritten(window);
}

// ---- writing --------------------------------------------------------------------------------------------------------

namespace {

class WindowMedium final : public ReportMedium {
public:
  bool start(std::string_view title) override {
    written = OpenReportWindow(title, currentRun);
    if (!written) return false;
    windows[written] = {};
    ReportWindowSpec(written).SelItem = -1;
    return true;
  }
  void end() override {
    // Cleared before the layout, so that from here on a change of the window's size lays the
    // report out again.
    const int window = std::exchange(written, 0);
    if (!window) return; // the user has closed the window
    LayOut(window);
    ReportWritten(window);
  }
  // Needed before the header is painted, which happens while the report is still being written.
  // end() works the columns out again.
  void setColumns(const RcVc &spec) override { At(written).columns = ReportColumnLayout(spec, UsableWidth(written)); }

  void clearHeader() override {
    At(written).head = {};
    At(written).headHeight = headRoom;
  }
  void headerLeft(int line, std::string_view text) override {
    // goingOnLine is only for paper: there, it is printed when a group of lines continues on a new page.
    if (line != goingOnLine) putHead(line, {.column = 0}, text);
  }
  void headerRight(int line, std::string_view text) override { putHead(line, {.column = 1, .alignment = 1}, text); }
  void headerDone() override { PaintReportHead(written); }

  // The height is only stored with the texts, as the distance that layOut moves them down when
  // they would overlap. lineFeed() is what moves on.
  void beginLine(int height) override { lineHeight_ = height; }
  void lineFeed(int height) override { y_ += height; }
  void text(const Place &place, std::string_view text) override {
    if (!text.empty()) expectRoom(At(written).body.addText(y_, lineHeight_, place, text));
  }
  void rule(int lastColumn, int pen) override {
    expectRoom(At(written).body.addRule(y_, 0, lastColumn, pen));
    y_ += 8;
  }
  void ruleBetween(int column, int lastColumn, int pen) override {
    expectRoom(At(written).body.addRule(y_ - 3, column, lastColumn, pen));
    y_++;
  }

private:
  void putHead(int line, const Place &place, std::string_view text) {
    if (text.empty()) return;
    ReportWindow &report = At(written);
    const int y = (line + 1) * headLineHeight;
    report.head.addText(y, headLineHeight, place, text);
    report.headHeight = std::max(report.headHeight, y + headRoom);
  }
  static void expectRoom(bool there) {
    if (there) return;
    userBreak = true;
    ShowLangMessage(msg::NoMemoryForReport);
  }

  int y_ = 0, lineHeight_ = 15;
};

} // namespace

std::unique_ptr<ReportMedium> NewWindowMedium() { return std::make_unique<WindowMedium>(); }
