#include "definitions/compiler/windowlayout.h"

#include "definitions/compiler/format.h"
#include "definitions/compiler/letterwidths.h"
#include "definitions/compiler/windowcolumns.h"
#include "definitions/compiler/windowform.h"

#include <algorithm>

namespace {

constexpr int underLine = 6; // space below the box in each line of a form
constexpr int margin = 12, scrollBar = 15, rowHeight = 17;
constexpr int headings = 18; // height of the headings above rows and lists
constexpr int buttonHeight = 23;

Rect Box(int left, int top, int right, int bottom) { return InitRect(left, top, right, bottom); }

struct Size {
  int width = 0, height = 0;
};

int ButtonWidth(std::string_view caption, int least = 80) { return std::max(least, TextWidth(caption) + 12); }

// ---- rows and forms -------------------------------------------------------------------------------------------------

// What a window shows on one of its tabs: a form, the rows below it, and another form below the rows.
struct Page {
  std::string caption;
  WindowForm above, below;
  bool rows = false;
};

Page MakePage(WindowDraft &draft, const PageSource &source) {
  const std::span<const PlaceSource> places = source.places;
  const auto rows = std::ranges::find_if(places, &PlaceSource::isRows);
  const auto before = static_cast<std::size_t>(rows - places.begin());
  const bool has = rows != places.end();
  return {draft.text(source.caption), WindowForm(draft, places.first(before)),
          WindowForm(draft, places.subspan(has ? before + 1 : before)), has};
}

std::string RowsField(const WindowDraft &draft) {
  const auto &fields = draft.record().fields;
  const auto rows = std::ranges::find(fields, ftRows, &FieldDesc::type);
  return rows == fields.end() ? "" : rows->name;
}

// The window for settings or for a record: fields that are always visible, and below them tabs or rows.
class RecordWindow {
public:
  explicit RecordWindow(WindowDraft &draft, int left = 0) : draft_(draft), rows_(draft), left_(left) {
    for (const PageSource &page : draft.source.pages) pages_.push_back(MakePage(draft, page));
    if (pages_.empty()) pages_.push_back(MakePage(draft, {}));
    const bool hasRows = std::ranges::any_of(pages_, &Page::rows);
    // By default, the table with the rows stands on the first page, below its fields.
    if (!draft.source.columns.empty() && !hasRows) pages_[0].rows = true;
  }

  Size put() {
    fit();
    const int head = height(pages_[0]);
    int body = 0;
    for (std::size_t i = 1; i < pages_.size(); i++) body = std::max(body, height(pages_[i]));
    if (pages_.size() > 1) beginPages(head);
    for (std::size_t i = 0; i < pages_.size(); i++) {
      if (i > 0) draft_.builder.page(static_cast<int>(i), body, pages_[i].rows, "", focus(i));
      put(pages_[i]);
      // If the first tab begins with the rows of the record, Enter leads to them from the last field above the tabs.
      if (i == 0 && pages_.size() > 1 && beginsWithRows(1)) draft_.builder.linkedField(RowsField(draft_));
    }
    return {width_, head + body};
  }
  bool grows() const { return !draft_.source.columns.empty(); }

private:
  static constexpr int widest = 780, highestHead = 6 * formLine, highestPage = 7 * formLine;
  static constexpr int leastPaged = 600, leastRows = 360, highest = 11 * formLine, rowsShown = 12, tabRow = 24;

  int rowsEdge() const { return scrollBar + (rows_.tabs() ? 24 : 0); } // scroll bar and tabs to the right of the rows

  void fit() {
    if (pages_.size() == 1 && !pages_[0].rows) {
      pages_[0].above.stack(highest);
      width_ = left_ + pages_[0].above.size.width + 2 * margin;
      return;
    }
    int inside = pages_.size() > 1 ? leastPaged : leastRows;
    if (grows()) inside = std::max(inside, rows_.width() + rowsEdge());
    // If the fields above the rows take too much height, the window is made wider, so that there is room for the rows.
    for (pages_[0].above.fit(inside); pages_[0].above.size.height > highestHead && inside < widest; inside += 20)
      pages_[0].above.fit(inside);
    for (Page &page : pages_) {
      page.above.stack(highestPage);
      if (&page == &pages_[0] || page.rows || page.above.size.width > widest) page.above.fit(inside);
      page.below.fit(inside - rowsEdge());
      page.below.lowerLastColumn();
    }
    for (const Page &page : pages_) inside = std::max({inside, page.above.size.width, page.below.size.width});
    width_ = inside + 2 * margin;
  }

  int height(const Page &page) const {
    int height = margin;
    if (!page.above.empty()) height += page.above.size.height;
    if (page.rows) height += headings + rowsShown * rowHeight + 1 + margin;
    if (!page.below.empty()) height += page.below.size.height;
    if (&page == &pages_[0] && pages_.size() > 1) return height + tabRow;
    return page.rows && page.below.empty() ? height : height + margin - underLine;
  }

  void beginPages(int head) {
    draft_.builder.page(0, head, false, "", focus(0));
    int left = margin;
    for (std::size_t i = 1; i < pages_.size(); i++) {
      const int width = TextWidth(pages_[i].caption) + 24;
      draft_.builder.pageTab(static_cast<int>(i), left, left + width, draft_.withLetter(pages_[i].caption));
      left += width;
    }
  }

  bool beginsWithRows(std::size_t page) const {
    const std::vector<PlaceSource> &places = draft_.source.pages[page].places;
    return !places.empty() && places[0].isRows();
  }

  // The field that gets the focus when the user chooses this tab: the first one in which he can type.
  std::string focus(std::size_t page) const {
    const std::vector<PlaceSource> &places = draft_.source.pages[page].places;
    const auto typed = std::ranges::find_if(places, [](const PlaceSource &place) {
      return place.isRows() || (!place.field.empty() && place.editable != Editable::never && !place.isChosen());
    });
    if (places.empty()) return "";
    const PlaceSource &place = typed == places.end() ? places[0] : *typed;
    return place.isRows() ? RowsField(draft_) : place.field;
  }

  void put(Page &page) {
    page.above.put(left_ + margin, margin);
    // When the user presses Enter in the last field above the rows, the focus goes to the rows, not to the fields below
    // them.
    if (page.rows && !page.above.empty() && !page.below.empty()) draft_.builder.linkedField(RowsField(draft_));
    const int below = page.below.empty() ? 0 : page.below.size.height;
    if (page.rows) {
      const int top = margin + page.above.size.height + headings - (page.above.empty() ? 6 : 0);
      const int right = margin + rowsEdge();
      const int inside = width_ - margin - right;
      rows_.put(Box(margin, top, -right - 2, -margin - below), inside);
      putTabs(top);
    }
    // The fields below the table of rows are aligned to its right edge.
    if (!page.below.empty()) page.below.put(-margin - rowsEdge() - 2 - page.below.size.width, -below - margin / 2 + 2);
  }

  void putTabs(int top) {
    constexpr int tabHeight = 24;
    for (int tab = 1; tab <= rows_.tabs(); tab++, top += tabHeight)
      draft_.builder.tabButton(-margin - 24, top, -margin - 4, top + tabHeight, tab, 0, std::to_string(tab));
  }

  WindowDraft &draft_;
  WindowRows rows_;
  std::vector<Page> pages_;
  // `left_`: room for an icon to the left of the fields. `width_`: width of the window.
  int left_ = 0, width_ = 0;
};

// ---- the kinds of windows -------------------------------------------------------------------------------------------

// Windows that start a report, export or maintenance: selections on the left, options in the middle, the choice of
// output on the right, and the button below that.
Size PutRun(WindowDraft &draft) {
  std::vector<PlaceSource> selections, options, output;
  const std::vector<PageSource> &pages = draft.source.pages;
  for (const PlaceSource &place : pages.empty() ? std::vector<PlaceSource>{} : pages[0].places) {
    const FieldDesc *field = draft.builder.findField(place.field);
    const bool typed = field && (field->type != ftInt || place.number || place.as != ftNone) && !place.isChosen();
    (typed ? selections : options).push_back(place);
  }
  if (draft.source.type == wtReportSpec) {
    if (!draft.source.printerOnly) output.push_back({.field = "Media", .list = 201});
    output.push_back({.field = "AskPrinter"});
  }
  constexpr int gap = 24, highest = 11 * formLine;
  Size size{margin, 0};
  for (const auto *places : {&selections, &options, &output}) {
    WindowForm form(draft, *places, WindowForm::Style::run);
    if (form.empty()) continue;
    form.stack(highest);
    // The choice of output is aligned to the right edge of the window, as the button "Run" below it is.
    const bool atEdge = places == &output;
    form.put(atEdge ? -margin - 2 - form.size.width : size.width, margin);
    size.width += form.size.width + gap;
    size.height = std::max(size.height, form.size.height + 2 * margin - underLine);
  }
  constexpr int ok = 8; // the command that Enter sends
  const std::string run = draft.habit("Run");
  draft.builder.button(-margin - 2 - ButtonWidth(run), -margin - buttonHeight, -margin - 2, -margin, ok, run);
  size.width += margin - gap;
  size.height += buttonHeight + margin / 2;
  return size;
}

Size PutList(WindowDraft &draft) {
  constexpr int searchWidth = 180, top = margin + formLine + headings + 4, least = 420, height = 422;
  const std::string search = draft.habit("Search");
  draft.builder.searchField(margin + TextWidth(search) + captionGap, margin, searchWidth, search);
  WindowList list(draft);
  const int edges = 2 * margin + scrollBar, width = std::max(list.width() + edges, least);
  draft.builder.listArea(margin, top, -margin - scrollBar - 2, -margin);
  list.put(width - edges);
  return {width, height};
}

// A window with a list of texts, and a form to its right.
Size PutListBox(WindowDraft &draft) {
  constexpr int listWidth = 300, height = 332;
  const std::vector<PageSource> &pages = draft.source.pages;
  WindowForm form(draft, pages.empty() ? std::span<const PlaceSource>{} : pages[0].places, WindowForm::Style::run);
  form.stack(height);
  const int room = form.empty() ? 0 : form.size.width + margin;
  draft.builder.listBox(margin, std::max<int>(margin, draft.source.listBoxTop), -margin - room - 2, -margin);
  if (!form.empty()) form.put(-margin - form.size.width - 2, margin);
  return {listWidth + 2 * margin + room, height};
}

// The program draws the report itself. Only the scroll bar and a strip with the search line are placed here.
Size PutReport(WindowDraft &draft) {
  constexpr int strip = 21;
  draft.builder.scrollBar(-scrollBar - 2, 0, -2, -strip + 6);
  const std::string find = draft.habit("FindText");
  draft.builder.field(margin + TextWidth(find) + captionGap, -strip + 3, 180, find, Editable::always, "FindText");
  return {700, 480};
}

// The window in which users design a form, such as an invoice. Places the buttons and the code of the form at the top.
// The program draws the form itself below them.
Size PutFormDesigner(WindowDraft &draft) {
  constexpr int codeWidth = 134, top = 4;
  draft.builder.scrollBar(-scrollBar - 2, 0, -2, -1);
  int left = margin + TextWidth(draft.habit("Code")) + captionGap;
  draft.builder.field(left, top + 4, codeWidth, draft.habit("Code"), Editable::newOnly, "Code");
  left += codeWidth + 2 * margin;
  for (const ButtonSource &button : draft.source.buttons) {
    const std::string caption = draft.text(button.caption);
    const int width = ButtonWidth(caption, 60);
    draft.builder.button(left, top, left + width, top + buttonHeight, button.command, draft.withLetter(caption));
    left += width + 4;
  }
  return {700, 480};
}

// Places the buttons in the upper bar of the main window, and the icons in its lower bar.
Size PutBar(WindowDraft &draft) {
  constexpr int fixedIcons = 4, first = 36, step = 70, gap = 16, pressed = 50, line = 16;
  int x = 45;
  for (const ButtonSource &button : draft.source.buttons) {
    draft.builder.button(x, 4, x + 60, 4 + buttonHeight, button.command, draft.withLetter(draft.text(button.caption)));
    x += 72;
  }
  x = first;
  int count = 0;
  for (const IconSource &icon : draft.source.icons) {
    if (count++ == fixedIcons) x += gap;
    draft.builder.icon(x, line, icon.icon, icon.icon + pressed, icon.command, icon.argument, draft.text(icon.caption));
    x += step;
  }
  return {x, 70};
}

// Buttons stand in the lower right corner. They are added before all fields, and so have the first numbers.
Size PutForm(WindowDraft &draft) {
  constexpr int gap = 8;
  int width = 0; // of each button
  for (const ButtonSource &button : draft.source.buttons)
    width = std::max(width, ButtonWidth(draft.text(button.caption)));
  const int buttons = static_cast<int>(draft.source.buttons.size()) * (width + gap) - gap;
  int x = -margin - 2 - buttons;
  for (const ButtonSource &button : draft.source.buttons) {
    draft.builder.button(x, -margin - buttonHeight, x + width, -margin, button.command,
                         draft.withLetter(draft.text(button.caption)));
    x += width + gap;
  }
  int left = 0;
  for (const IconSource &icon : draft.source.icons) { // to the left of the form
    constexpr int half = 16;
    draft.builder.icon(margin + half + 8, margin + half, icon.icon, icon.icon, icon.command, icon.argument,
                       draft.text(icon.caption));
    left = margin + 2 * half + 8;
  }
  Size size = RecordWindow(draft, left).put();
  if (!draft.source.buttons.empty()) size.height += buttonHeight + margin;
  size.width = std::max(size.width, buttons + 2 * margin);
  return size;
}

Size Put(WindowDraft &draft) {
  switch (draft.source.type) {
  case wtList:
  case wtPick: return PutList(draft);
  case wtReport: return PutReport(draft);
  case wtForm: return PutFormDesigner(draft);
  case wtReportSpec:
  case wtExportSpec:
  case wtMaintSpec: return PutRun(draft);
  default: break;
  }
  if (draft.source.type == wtBar && !draft.source.icons.empty()) return PutBar(draft);
  return draft.source.listBox ? PutListBox(draft) : PutForm(draft);
}

// ---- all windows ----------------------------------------------------------------------------------------------------

// Checks that no number is used twice, and that every window that another window opens exists.
void CheckNumbers(const WindowSources &sources, Faults &faults) {
  const auto check = [&](int number) {
    if (!std::ranges::binary_search(sources.windows, number, {}, &WindowSource::number))
      faults.add(Format("there is no window {}", number));
  };
  const WindowSource *before = nullptr;
  for (const WindowSource &source : sources.windows) {
    faults.at(source.place);
    if (before && before->number == source.number)
      faults.add(Format("there is a window {} already{}", source.number,
                        NextFree(source.number, Language::windowClasses - 2, [&](int number) {
                          return std::ranges::binary_search(sources.windows, number, {}, &WindowSource::number);
                        })));
    if (source.opens) check(source.opens);
    for (const auto &[field, pick] : source.picks)
      if (pick > 0) check(pick);
    before = &source;
  }
}

void LayOut(const WindowSource &source, const WindowSources &sources, LanguageBuilder &language,
            WindowBuilder &builder) {
  const bool isBlock = source.type == wtBlock;
  const int number = language.constant(source.record).value_or(0); // number of the register or settings block
  WindowType type = source.type;
  if (isBlock) {
    const auto block = std::ranges::find(language.language.blocks, number, &BlockDesc::number);
    if (block != language.language.blocks.end() && block->rows) type = wtBlockRows;
  }
  // Plain windows and reports use a record only to hold their fields: it is never stored.
  const bool unstored = (type == wtPlain || type == wtReport) && !source.record.empty();
  const std::string recordType = unstored ? source.record.substr(0, source.record.size() - 2) + "Type" : "";
  const std::string title = language.translated(source.title);
  builder.begin(title, source.number, type, recordType);
  if (isBlock)
    builder.block(number);
  else if (!source.record.empty() && !unstored)
    builder.record(source.record);
  if (source.opens) builder.detailClass(source.opens);
  if (source.popUp) builder.placement(2);

  WindowDraft draft(source, sources, language, builder);
  Size size = Put(draft);
  if (source.width) size = {source.width, source.height};
  // The user can make the window smaller by up to four rows of its table.
  const bool isForm = !source.columns.empty() && type != wtList && type != wtPick;
  const int leastHeight = isForm ? size.height - 4 * rowHeight : 200;
  // Windows for a single record open further down and to the right, so that a part of their list stays visible.
  const int left = type == wtList ? 8 : 48, top = type == wtList ? 78 : 112;
  constexpr int besideTitle = 140; // room for the state of the record and for the buttons of the title bar
  size.width = std::max(size.width, TextWidth(title) + besideTitle);
  builder.place(left, top, left + size.width, top + size.height);
  const bool grows = !source.columns.empty() || source.listBox || type == wtReport || type == wtForm;
  if (grows) builder.limits(-1, leastHeight, 0, 0);
  int item = 0;
  for (const std::string &text : source.menu) builder.menuItem(text.empty() ? "(-" : draft.text(text), 0, ++item);
  builder.end();
}

} // namespace

void LayOutWindows(const WindowSources &sources, LanguageBuilder &language, Faults &faults) {
  CheckNumbers(sources, faults);
  for (const WindowSource &source : sources.windows) {
    faults.at(source.place);
    language.constant(source.className, source.number);
  }
  WindowBuilder builder(language, faults);
  for (const WindowSource &source : sources.windows) {
    faults.at(source.place);
    LayOut(source, sources, language, builder);
  }
}
