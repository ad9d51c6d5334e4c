#include "definitions/compiler/windowcolumns.h"

#include "definitions/compiler/letterwidths.h"

#include <algorithm>
#include <numeric>
#include <tuple>

namespace {

constexpr int rowNumbers = 27; // width of the row numbers, to the left of the columns
constexpr int roomToGrow = 40; // extra width for the column with the longest text
constexpr int textInRow = 150, textInList = 200;
constexpr int wholeTextInRow = 320, wholeTextInList = 260; // width of a long text if there are few columns
constexpr int widestRows = 820, widestList = 995;          // so that they fit on a small screen
constexpr int ordinary = 1;                                // number of the usual row layout, if a table has several
constexpr int mostRows = 999;

// Which column grows with the window: the longest free text, or else the longest other text. -1 if there is no text.
int LongestText(std::span<WindowColumn *const> columns) {
  const auto isText = [](const WindowColumn *column) {
    return (IsTextType(column->type) && column->type != ftCode) || column->type == ftComputed;
  };
  const auto rank = [&](const WindowColumn *column) {
    return std::tuple(isText(column), column->type == ftText, column->length);
  };
  const auto longest = std::ranges::max_element(columns, {}, rank);
  return longest != columns.end() && isText(*longest) ? static_cast<int>(longest - columns.begin()) : -1;
}

enum class In { rows, list };

// Columns can be narrower than the same fields in a form: one text column grows with the window, and any other cell is
// wider while the user types in it.
int ValueWidth(const WindowColumn &column, const std::vector<ChoiceSource> &choices, In where) {
  constexpr int mostOfAmount = 78, mostOfCode = 84, mostOfShortText = 112, listedDate = 68, listedNumber = 58;
  const int mostOfText = where == In::list ? textInList : textInRow;
  if (where == In::list && column.type == ftDate) return listedDate;
  if (where == In::list && column.type == ftNumber) return listedNumber;
  if (column.type == ftValue) {
    int width = 0;
    for (const ChoiceSource &choice : choices) width = std::max(width, TextWidth(choice.text) + 2);
    return std::min(width, mostOfText);
  }
  const int width = TypicalWidth(column.type, column.length);
  if (IsAmountType(column.type)) return std::min(width, mostOfAmount);
  if (column.type == ftCode) return std::min(width, mostOfCode);
  return IsTextType(column.type) ? std::min(width, column.length <= 20 ? mostOfShortText : mostOfText) : width;
}

void Measure(WindowColumn &column, const std::vector<ChoiceSource> &choices, In where) {
  constexpr int edges = 7;
  const int value = ValueWidth(column, choices, where), heading = TextWidth(column.caption) + 2;
  const bool mayBeCut = IsTextType(column.type) && column.length > 5;
  column.width = std::max(value, heading) + edges;
  column.least = std::max(mayBeCut ? value * 2 / 3 : value, heading) + edges;
}

// If there are few columns, the long texts get the room that is left, so that they need not be cut off.
void WidenTexts(std::span<WindowColumn> columns, int wholeText) {
  constexpr int easilySeen = 600;
  int room = easilySeen;
  std::vector<WindowColumn *> texts;
  for (WindowColumn &column : columns) {
    room -= column.width;
    if (column.type == ftText && column.length >= longText) texts.push_back(&column);
  }
  while (room-- > 0 && !texts.empty()) {
    int &narrowest = (*std::ranges::min_element(texts, {}, &WindowColumn::width))->width;
    if (narrowest++ >= wholeText) return;
  }
}

} // namespace

std::vector<int> ShareColumns(std::span<const int> widths, int growing, int width) {
  const int all = std::accumulate(widths.begin(), widths.end(), 0);
  std::vector<int> edges;
  for (int before = 0; const int column : widths) {
    const bool fromRight = growing >= 0 && static_cast<int>(edges.size()) > growing;
    // If no column grows with the window, all are widened to fill `width`.
    edges.push_back(fromRight ? before - all : growing >= 0 || all == 0 ? before : before * std::max(width, all) / all);
    before += column;
  }
  return edges;
}

void NarrowColumns(std::span<int> widths, std::span<const int> least, int width) {
  int widest = std::ranges::max(widths);
  while (std::accumulate(widths.begin(), widths.end(), 0) > width && widest-- > 0)
    for (std::size_t i = 0; i < widths.size(); i++) widths[i] = std::min(widths[i], std::max(widest, least[i]));
}

// ---- rows -----------------------------------------------------------------------------------------------------------

WindowRows::WindowRows(WindowDraft &draft) : draft_(draft) {
  for (const ColumnSource &source : draft.source.columns) {
    WindowColumn column{.source = &source, .field = nullptr, .caption = draft.caption(source)};
    tabs_ = std::max(tabs_, source.tab);
    if (source.field.empty()) {
      column.width = column.least = TextWidth(column.caption) + 12;
    } else if ((column.field = draft.builder.findRowField(source.field, source.kind))) {
      column.type = source.isChosen() ? ftValue : source.as != ftNone ? source.as : column.field->type;
      column.length = source.isChosen() ? draft.choiceList(source) : column.field->length;
      Measure(column, draft.choices(source), In::rows);
    } else {
      continue;
    }
    columns_.push_back(std::move(column));
  }
  if (tabs_ == 0) WidenTexts(columns_, wholeTextInRow);
  alignOtherKinds();
}

std::vector<WindowColumn *> WindowRows::shown(int tab) {
  std::vector<WindowColumn *> shown;
  for (WindowColumn &column : columns_)
    if (column.source->kind == ordinary && (column.source->tab == 0 || column.source->tab == tab))
      shown.push_back(&column);
  return shown;
}

// Places each column of special rows, such as the cash discounts of a receipt, exactly below a column of the ordinary
// rows.
void WindowRows::alignOtherKinds() {
  const std::vector<WindowColumn *> above = shown(1);
  auto next = above.begin();
  const WindowColumn *before = nullptr;
  for (WindowColumn &column : columns_) {
    if (column.source->kind == ordinary) continue;
    if (!before || before->source->kind != column.source->kind) next = above.begin();
    if (next == above.end())
      return draft_.builder.faults().add("a kind of row has more columns than ordinary rows leave it");
    const auto same = std::find_if(
        next, above.end(), [&](const WindowColumn *other) { return other->source->field == column.source->field; });
    const auto place = same == above.end() ? next : same;
    // `before` may be only a caption, such as "Cash discount", without a field. Then the column above it is made wide
    // enough for the caption.
    if (place == next && next != above.begin() && !before->field) {
      before->above->width = std::max(before->above->width, before->width);
      before->above->least = std::max(before->above->least, before->least);
    }
    column.above = *place;
    next = place + 1;
    before = &column;
  }
}

int WindowRows::width() {
  int most = 0;
  for (int tab = 1; tab <= std::max(tabs_, 1); tab++) {
    int width = rowNumbers, least = rowNumbers;
    for (const WindowColumn *column : shown(tab)) {
      width += column->width;
      least += column->least;
    }
    most = std::max(most, std::clamp(width + roomToGrow, least, std::max(least, widestRows)));
  }
  return most;
}

// Columns that are on every tab keep their width. Those of this tab share the rest.
void WindowRows::share(int tab, int width) {
  const std::vector<WindowColumn *> all = shown(tab);
  const bool tabbed = std::ranges::any_of(all, [](const WindowColumn *column) { return column->source->tab != 0; });
  std::vector<int> widths, least;
  int fixed = rowNumbers;
  std::vector<WindowColumn *> own;
  for (WindowColumn *column : all) {
    if (tabbed && column->source->tab == 0) {
      column->x = fixed;
      fixed += column->width;
      continue;
    }
    own.push_back(column);
    widths.push_back(column->width);
    least.push_back(column->least);
  }
  if (own.empty()) return;
  NarrowColumns(widths, least, width - fixed);
  const std::vector<int> edges = ShareColumns(widths, LongestText(own), width - fixed);
  for (std::size_t i = 0; i < own.size(); i++) own[i]->x = edges[i] < 0 ? edges[i] : fixed + edges[i];
}

void WindowRows::put(const Rect &box, int width) {
  const WindowSource &source = draft_.source;
  WindowBuilder &builder = draft_.builder;
  builder.matrix(box.left, box.top, box.right, box.bottom, mostRows);
  builder.matrixScrollBar();
  if (!source.rowKind.empty()) builder.matrixKind(source.rowKind);
  if (!source.rowClosed.empty()) builder.matrixClosed(source.rowClosed);
  for (int tab = 1; tab <= std::max(tabs_, 1); tab++) share(tab, width);
  for (const WindowColumn &column : columns_) {
    const int kind = column.source->kind, x = column.above ? column.above->x : column.x;
    builder.columnTab(column.source->tab);
    if (column.field)
      builder.typedColumn(kind, x, column.type, column.source->editable, column.length, column.field->name,
                          EndsAtEdge(column.type), draft_.pick(*column.source, *column.field), column.caption);
    else
      builder.labelColumn(kind, x, column.caption);
  }
}

// ---- lists ------------------------------------------------------------------------------------------------------------

namespace {

// Finds `field` in the window that opens for a single record of the list. Skips fields with an empty caption, such as
// the currency beside a total.
const PlaceSource *InRecordWindow(const WindowDraft &draft, std::string_view field) {
  const auto window = std::ranges::find(draft.all.windows, draft.source.opens, &WindowSource::number);
  if (window == draft.all.windows.end()) return nullptr;
  for (const PageSource &page : window->pages)
    for (const PlaceSource &place : page.places)
      if (place.field == field && place.caption != "") return &place;
  return nullptr;
}

} // namespace

WindowList::WindowList(WindowDraft &draft) : draft_(draft) {
  for (const ColumnSource &source : draft.source.columns) {
    const FieldDesc *field = draft.builder.findField(source.field);
    if (!field) continue;
    const PlaceSource *shown = InRecordWindow(draft, source.field);
    PlaceSource place = shown && !source.caption ? *shown : source;
    const bool isFlag = field->type == ftInt && !place.isChosen() && !place.number && !source.number;
    if (isFlag) place.list = ListColumn::ticked;

    WindowColumn column{.source = &source, .field = field, .caption = draft.caption(place)};
    const bool isChosen = place.isChosen() && source.as == ftNone;
    column.type = isChosen ? ftValue : source.as != ftNone ? source.as : field->type;
    column.length = isChosen ? draft.choiceList(place) : field->length;
    Measure(column, draft.choices(place), In::list);
    if (EndsAtEdge(column.type)) {
      column.width += ListColumn::afterFigures;
      column.least += ListColumn::afterFigures;
    }
    columns_.push_back(std::move(column));
  }
  WidenTexts(columns_, wholeTextInList);
  keepNames();
}

// Users look for names in a list. So the column of names gets a larger least width, and the other columns are made
// narrower first.
void WindowList::keepNames() {
  constexpr int ordinaryName = 187;
  std::vector<WindowColumn *> all;
  int room = widestList;
  for (WindowColumn &column : columns_) {
    all.push_back(&column);
    room -= column.least;
  }
  const int names = LongestText(all);
  if (names < 0 || room <= 0) return;
  int &least = all[names]->least;
  least = std::max(least, std::min({least + room, all[names]->width, ordinaryName}));
}

int WindowList::width() const {
  int width = 0, least = 0;
  for (const WindowColumn &column : columns_) {
    width += column.width;
    least += column.least;
  }
  return std::max(std::min(width, widestList), least);
}

void WindowList::put(int width) {
  std::vector<WindowColumn *> all;
  std::vector<int> widths, least;
  for (WindowColumn &column : columns_) {
    all.push_back(&column);
    widths.push_back(column.width);
    least.push_back(column.least);
  }
  if (all.empty()) return;
  NarrowColumns(widths, least, width);
  const std::vector<int> edges = ShareColumns(widths, LongestText(all), width);
  for (std::size_t i = 0; i < columns_.size(); i++) {
    const WindowColumn &column = columns_[i];
    const bool right = EndsAtEdge(column.type);
    const int end = i + 1 < columns_.size() ? edges[i + 1] : 0; // 0: the right edge of the list
    const int heading = right ? end - ListColumn::afterFigures - TextWidth(column.caption) - 4 : edges[i] + 2;
    draft_.builder.typedListColumn(edges[i], heading, draft_.withLetter(column.caption), column.type,
                                   column.field->name, right, column.source->key.value_or(""), column.length);
  }
}
