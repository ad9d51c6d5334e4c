// Every window of the language as it opens: nothing lies on top of something else, and no text is cut.
#include "definitions/compiler/letterwidths.h"
#include "desk/charset.h"
#include "support/windows.h"
#include "windows/records/matrix.h"
#include "windows/window/controls.h"
#include "windows/window/layout.h"
#include "windows/window/pages.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::IsEmpty;

namespace {

int Width(std::string_view text) { return TextWidth(desk::ToUtf8(text)); }

struct Part {
  std::string name;
  Rect box;
  bool holdsOthers = false; // true for a frame
};

bool Overlap(const Rect &a, const Rect &b) {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
bool Contains(const Rect &a, const Rect &b) {
  return a.left <= b.left && a.top <= b.top && a.right >= b.right && a.bottom >= b.bottom;
}

class EveryWindow : public testing::Test {
protected:
  // Finds the faults of a window, with the page and the columns that it shows now.
  void check(Window window) {
    window_ = window;
    parts_.clear();
    collect();
    constexpr int margin = 6;
    const bool isFull = WindowTypeOf(window) == wtReport || WindowTypeOf(window) == wtForm;
    const Rect client = GrowRect(ClientRect(window), isFull ? 0 : -margin);
    for (std::size_t i = 0; i < parts_.size(); i++) {
      if (!Contains(client, parts_[i].box)) fault(parts_[i].name + " sticks out");
      for (std::size_t j = 0; j < i; j++) {
        const bool inside = (parts_[i].holdsOthers && Contains(parts_[i].box, parts_[j].box)) ||
                            (parts_[j].holdsOthers && Contains(parts_[j].box, parts_[i].box));
        if (Overlap(parts_[i].box, parts_[j].box) && !inside) fault(parts_[i].name + " lies on " + parts_[j].name);
      }
    }
  }

  OpenWindows windows;
  std::vector<std::string> faults;

private:
  void fault(const std::string &what) {
    const WindowDesc &window = WindowDefinition(window_);
    faults.push_back(std::to_string(window.windowClass) + " " + window.name + ", page " +
                     std::to_string(WindowAt(window_).page) + ": " + what);
  }
  void add(std::string_view name, const Rect &box, bool holdsOthers = false) {
    parts_.push_back({desk::ToUtf8(name), box, holdsOthers});
  }
  void fits(std::string_view text, int width) {
    if (Width(text) > width) fault("\"" + desk::ToUtf8(text) + "\" is cut");
  }
  // Adds a text that begins or ends at x. Its base line is at y.
  void addText(std::string_view text, int x, int y, bool endsAtX = false) {
    const int left = endsAtX ? x - Width(text) : x;
    if (!text.empty()) add(text, InitRect(left, y - 9, left + Width(text), y + 3));
  }

  void collect() {
    const WindowDesc &window = WindowDefinition(window_);
    for (const FieldItem &field : window.fields) {
      if (!IsPageShown(window_, field.page)) continue;
      const Rect box = FieldBox(window_, field);
      add("the box of " + field.caption, GrowRect(box, 2));
      addText(field.caption, box.left - 6, box.bottom - 4, true);
    }
    for (const TextItem &text : window.texts)
      if (IsPageShown(window_, text.page)) {
        const desk::Point at = TextPoint(window_, text);
        addText(text.text, at.x, at.y, text.right);
      }
    for (int i = 0; i < int(window.controls.size()); i++) collectControl(i);
    for (const GroupFrame &frame : window.frames)
      if (IsPageShown(window_, frame.page)) {
        add("the frame " + frame.caption, FrameRect(window_, frame), true);
        fits(frame.caption, FrameRect(window_, frame).width() - 16);
      }
    if (!window.matrices.empty() && IsPageShown(window_, window.matrices[0].page)) collectRows();
    if (!window.listAreas.empty()) collectList();
    if (window.listBox.bottom) add("the list", ListBoxRect(window_));
  }

  void collectControl(int item) {
    const ControlItem &control = WindowDefinition(window_).controls[item];
    if (!IsPageShown(window_, control.page)) return;
    Rect box = ControlRect(window_, item);
    switch (control.kind) {
    case ControlKind::scrollBar: return;                         // checked as a part of the list or the rows
    case ControlKind::pageTab: box.bottom -= 2; [[fallthrough]]; // the tab ends where its page begins
    case ControlKind::button:
    case ControlKind::tabButton: fits(control.caption, box.width() - 6); break;
    default: box.right = static_cast<std::int16_t>(box.left + 19 + Width(control.caption));
    }
    add(control.caption, box);
  }

  void collectRows() {
    constexpr int headings = 16, scrollBar = 15;
    Rect box = MatrixRect(window_);
    add("the rows", InitRect(box.left - 1, box.top - headings, box.right + scrollBar, box.bottom + 1));
    const auto columns = MatrixColumns(window_, 1);
    for (int i = 0; i < int(columns.size()); i++) {
      const ColumnSpan span = MatrixColumnSpan(window_, columns, i);
      fits(columns[i]->heading, span.right - span.left);
    }
  }

  void collectList() {
    const Rect box = ListRect(window_);
    add("the records", InitRect(box.left, box.top, box.right + 15, box.bottom));
    for (const ListColumn &column : WindowDefinition(window_).listColumns)
      addText(column.heading, column.headingX + (column.headingX < 0 ? box.right : box.left), box.top - 4);
  }

  Window window_ = 0;
  std::vector<Part> parts_;
};

} // namespace

// The check box that approves a document has the same shortcut letter in every window, whatever other controls the
// window has.
TEST_F(EveryWindow, EntersIntoTheBooksWithTheSameLetter) {
  int checked = 0;
  for (int windowClass = 1; windowClass < test::receipt; windowClass++) {
    const WindowDesc &definition = GetWindowDef(windowClass);
    if (definition.type != wtRecord) continue;
    const auto &fields = DescribeRecord(definition.record).fields;
    const auto flag = std::ranges::find(fields, "OKFlag", &FieldDesc::name);
    const auto isTick = [&](const ControlItem &control) {
      return flag != fields.end() && control.kind == ControlKind::checkBox && control.offset == flag->offset;
    };
    const auto tick = std::ranges::find_if(definition.controls, isTick);
    if (tick == definition.controls.end()) continue;
    const char letter = tick->caption.find_first_of("oO") == std::string::npos ? tick->caption[0] : 'O';
    const Window window = CreateWindowOfClass(windowClass);
    EXPECT_EQ(ControlOfLetter(window, letter), tick - definition.controls.begin()) << definition.name;
    CloseWindowSlot(window);
    checked++;
  }
  EXPECT_GT(checked, 10);
}

TEST_F(EveryWindow, HasRoomForWhatItShows) {
  int checked = 0;
  for (int windowClass = 1; windowClass < Language::windowClasses; windowClass++) {
    constexpr int toolBar = 1; // no window of its own: the frame uses parts of it
    if (!WindowClassDefined(windowClass) || windowClass == toolBar) continue;
    const bool isForTests = windowClass >= test::receipt && windowClass <= test::bar;
    if (isForTests) continue;
    const Window window = CreateWindowOfClass(windowClass);
    const WindowDesc &definition = WindowDefinition(window);
    for (int page = 1; page < std::max(2, PageCount(window)); page++) {
      if (PageCount(window) > 0) ShowPage(window, page, true);
      int tabs = 1;
      for (const MatrixColumn &column : definition.columns) tabs = std::max<int>(tabs, column.tab);
      for (int tab = 1; tab <= tabs; tab++) {
        WindowAt(window).tab = tab;
        check(window);
      }
    }
    CloseWindowSlot(window);
    checked++;
  }
  EXPECT_GT(checked, 400);
  EXPECT_THAT(faults, IsEmpty());
}
