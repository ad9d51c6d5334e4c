/*
 * Collects the parts of one window at a time in `window_` and stores the finished description in
 * the language under its window class. begin() clears the state, the calls after it add items, and
 * end() works out what depends on all of them. Fields are looked up by name in the register, block
 * or rows that the window shows, and only their offsets, types and lengths go into the
 * description. Page, tab and radio group are running state: a call that sets one affects the items
 * added later. Mistakes go to `faults_`, and most faulty items are skipped or added as they are,
 * so that building can go on.
 */
#include "definitions/compiler/windowbuilder.h"

#include "definitions/compiler/format.h"
#include "desk/charset.h"

#include <algorithm>

namespace {

// Descriptions hold 16-bit numbers. The callers have to pass values from -32768 to 32767, as
// larger ones lose their upper bits here.
std::int16_t Short(int number) { return static_cast<std::int16_t>(number); }
// Takes the sides in the order left, top, right, bottom, but Rect stores them as top, left,
// bottom, right. Build every rectangle from separate sides with this, so that they are not mixed
// up.
Rect Box(int left, int top, int right, int bottom) { return {Short(top), Short(left), Short(bottom), Short(right)}; }

constexpr int LetterWidth = 7; // in pixels, for the bold letters of a caption; enough for most letters
constexpr int ScrollBarWidth = 15;
constexpr int LineHeight = 16;

// Both name and kind have to match, because rows of different kinds can have fields of the same
// name. The result points into `fields` and is null if there is no match.
const FieldDesc *Named(const std::vector<FieldDesc> &fields, std::string_view name, int kind = 1) {
  const auto found =
      std::ranges::find_if(fields, [&](const FieldDesc &field) { return field.name == name && field.kind == kind; });
  return found == fields.end() ? nullptr : &*found;
}

// Groups of field types whose values are stored in the same way. A field can be shown as any type of its group.
enum class Storage { text, amount, other };
// Types that are neither text nor amount all fall into `other`, so they are not told apart when
// typedField() compares groups.
Storage StorageOf(FieldType type) {
  if (IsTextType(type) || type == ftShowUpper || type == ftShowBlank) return Storage::text;
  return IsAmountType(type) || type == ftPercent ? Storage::amount : Storage::other;
}

} // namespace

// ---- the window -------------------------------------------------------------------------------------------------

void WindowBuilder::begin(std::string_view name, int windowClass, WindowType type, std::string_view recordType) {
  // A forgotten end() is reported, but the earlier window is still completed and stored before the
  // new one replaces `window_`.
  if (open_) {
    faults_.add(Format("EndRd missing: the window {} has no end", window_.name));
    end();
  }
  // The last class number is refused. With 500 classes, for example, 0 to 498 would be accepted.
  // After a refusal `open_` is false, so the items that follow are reported as belonging to no
  // window.
  if (windowClass < 0 || windowClass >= Language::windowClasses - 1)
    return faults_.add(Format("WClass outside range: windows have the numbers 0 to {}", Language::windowClasses - 2));
  // Assigning a whole new description also drops everything that was left of the previous window,
  // including items added while no window was open.
  window_ = {.windowClass = Short(windowClass), .type = type, .name = desk::FromUtf8(name)};
  recordType_ = recordType;
  open_ = true;
  page_ = tab_ = 0;
  // If the last radio group got fewer buttons than announced, its edge must not limit the buttons
  // of this window.
  radiosLeft_ = 0;
}

// Sizes and cell numbers are set here and not earlier, because record(), block() and the fields
// can come in any order after begin(). A window with mistakes is stored as well, and one with the
// same class as an earlier window replaces it.
void WindowBuilder::end() {
  if (!opened()) return;
  open_ = false;
  setRecordSize();
  finishMatrix();
  const auto isTab = [](const ControlItem &control) { return control.kind == ControlKind::pageTab; };
  const auto tabs = std::ranges::count_if(window_.controls, isTab);
  // `tabs` counts the tabs anywhere in the window, and then the first `tabs` controls all have to
  // be tabs. With 3 tabs, the controls 0 to 2 are checked; a button among them means that some tab
  // stands too late.
  if (tabs && !std::ranges::all_of(window_.controls.begin(), window_.controls.begin() + tabs, isTab))
    faults_.add("the tabs of the pages have to come before all other controls");
  // After the move the content of `window_` must not be used until begin() assigns a new
  // description.
  builder_.language.windows[window_.windowClass] = std::move(window_);
}

bool WindowBuilder::opened() {
  if (!open_) faults_.add("this belongs to no window");
  return open_;
}

void WindowBuilder::place(int left, int top, int right, int bottom) { window_.place = Box(left, top, right, bottom); }
void WindowBuilder::listBox(int left, int top, int right, int bottom) {
  window_.listBox = Box(left, top, right, bottom);
}

// Call place() first, because -1 reads the size it has set; for the width, one pixel is added. The
// result keeps the least size in left and top, and the most in right and bottom. Only this call
// makes a window resizable.
void WindowBuilder::limits(int leastWidth, int leastHeight, int mostWidth, int mostHeight) {
  const auto width = [&](int limit) { return limit == -1 ? window_.place.width() + 1 : limit; };
  const auto height = [&](int limit) { return limit == -1 ? window_.place.height() : limit; };
  window_.limits = Box(width(leastWidth), height(leastHeight), width(mostWidth), height(mostHeight));
  window_.resizable = true;
}

// The register has to be among the constants already. An unknown name leaves the number as it was.
void WindowBuilder::record(std::string_view variable) {
  const auto number = builder_.constant(variable);
  if (!number) return faults_.add(Format("{} is no register", variable));
  window_.record = Short(*number);
}
void WindowBuilder::block(int number) { window_.block = Short(number); }
void WindowBuilder::detailClass(int windowClass) { window_.detailClass = Short(windowClass); }
void WindowBuilder::placement(int placement) {
  window_.placement = Short(placement);
  // This overwrites an earlier note, so a different note has to be set after placement().
  if (placement == 1) note(5);
}
void WindowBuilder::note(int number) { window_.note = Short(number); }

// ---- the record of the window -------------------------------------------------------------------------------------

// The number of the register whose record the window shows; 0: none.
int WindowBuilder::recordNumber() const {
  // The record type given to begin() comes first, then the type of the window, and only then the
  // number set by record(). So record() has no effect on a dialog with a record type such as
  // "DocRowType".
  std::string variable;
  if (recordType_ == "DocView")
    variable = "DocVc";
  else if (recordType_.ends_with("Type"))
    variable = recordType_.substr(0, recordType_.size() - 4) + "Vc"; // "DocRowType" becomes "DocRowVc"
  else if (window_.type == wtReportSpec || window_.type == wtExportSpec || window_.type == wtMaintSpec)
    variable = "RcVc";
  else
    return window_.record;
  // An unknown name gives 0 without a report. The number is kept in range because the callers use
  // it as an index into the records.
  return std::clamp(builder_.constant(variable).value_or(0), 0, int(LastRegister));
}

// Null only if the block of a wtBlock window does not exist. A wtBlockRows window takes its single
// fields from the register; its block is used by rows() alone.
const std::vector<FieldDesc> *WindowBuilder::recordFields() const {
  const Language &language = builder_.language;
  if (window_.type != wtBlock) return &language.records[recordNumber()].fields;
  const auto block = std::ranges::find(language.blocks, window_.block, &BlockDesc::number);
  return block == language.blocks.end() ? nullptr : &block->fields;
}

// Null if the block is unknown or if the record has no rows.
const RowDesc *WindowBuilder::rows() const {
  const Language &language = builder_.language;
  const std::optional<RowDesc> *rows = &language.records[recordNumber()].rows;
  if (window_.type == wtBlockRows) {
    const auto block = std::ranges::find(language.blocks, window_.block, &BlockDesc::number);
    if (block == language.blocks.end()) return nullptr;
    rows = &block->rows;
  }
  // The first star gives the optional and the second its content, whose address stays valid as
  // long as the language keeps the record.
  return *rows ? &**rows : nullptr;
}

const FieldDesc *WindowBuilder::findField(std::string_view name) {
  const std::vector<FieldDesc> *fields = opened() ? recordFields() : nullptr;
  const FieldDesc *field = fields ? Named(*fields, name) : nullptr;
  // Testing `open_` avoids a second report when opened() has already complained about the missing
  // window.
  if (open_ && !field) faults_.add(Format("fdp missing {}: it is no field of the window's record", name));
  return field;
}

const FieldDesc *WindowBuilder::findRowField(std::string_view name, int kind) {
  const RowDesc *rows = opened() ? this->rows() : nullptr;
  const FieldDesc *field = rows ? Named(rows->fields, name, kind) : nullptr;
  // A field that the wanted kind of row does not have itself is taken from kind 1, the ordinary
  // rows. So a column of kind 2 can show a field that is described only for kind 1.
  if (rows && !field) field = Named(rows->fields, name);
  if (open_ && !field) faults_.add(Format("fdp missing {}: it is no field of the window's rows", name));
  return field;
}

// Needs the final type, block and register, so end() calls it. The rows are tested first because
// they need no lookup, and an unknown block leaves the size at its initial value.
void WindowBuilder::setRecordSize() {
  constexpr std::int16_t handleSize = 4;
  // The window shows only rows, so its record is just the Handle of the rows.
  if (window_.type == wtBlockRows || recordType_ == "HBlRecType") {
    window_.recordSize = handleSize;
  } else if (window_.type == wtBlock) {
    const auto block = std::ranges::find(builder_.language.blocks, window_.block, &BlockDesc::number);
    if (block == builder_.language.blocks.end())
      faults_.add(Format("GetCurRsz missing : there is no block {}", window_.block));
    else
      window_.recordSize = Short(block->size);
  } else {
    window_.recordSize = Short(builder_.language.records[recordNumber()].size);
  }
}

// ---- captions -----------------------------------------------------------------------------------------------------

WindowBuilder::Caption WindowBuilder::caption(std::string_view utf8) {
  Caption caption{desk::FromUtf8(utf8)};
  // Search after the conversion, since the position counts characters of the converted text and
  // not bytes of UTF-8.
  const auto mark = caption.text.find('_');
  // Positions count from 1. In "Sa_ve" the underscore has the index 2, so the position is 3, which
  // is the "v" once the underscore is gone. An underscore at the very end marks nothing, and the
  // first letter is used.
  caption.position = mark == caption.text.npos || mark + 1 == caption.text.size() ? 1 : Short(int(mark) + 1);
  std::erase(caption.text, '_');
  // An empty caption has no letter to look up, and position 0 says so. Otherwise the capital of
  // the letter is stored; the cast keeps letters above 127 from becoming negative indexes.
  if (caption.text.empty())
    caption.position = 0;
  else
    caption.mnemonic = characters.capitals[static_cast<std::uint8_t>(caption.text[caption.position - 1])];
  return caption;
}

// ---- fields, texts and controls -------------------------------------------------------------------------------------

void WindowBuilder::field(int x, int y, int width, std::string_view caption, Editable editable, std::string_view field,
                          bool right, int pick) {
  // The lookup is repeated in typedField(). Stopping here if it fails means that a missing field
  // is reported once.
  if (const FieldDesc *desc = findField(field))
    typedField(x, y, width, caption, desc->type, editable, desc->length, field, right, pick);
}

void WindowBuilder::typedField(int x, int y, int width, std::string_view caption, FieldType type, Editable editable,
                               int length, std::string_view field, bool right, int pick) {
  const FieldDesc *desc = findField(field);
  if (!desc) return;
  // A wrong type or length is reported, but the field is still added, so the numbers of the
  // following fields do not shift. ftSecondName can be shown as any type.
  if (desc->type != ftSecondName && StorageOf(type) != StorageOf(desc->type))
    faults_.add(Format("Wrong type {}: it cannot be shown as this type", field));
  if (IsTextType(desc->type) && length > desc->length)
    faults_.add(Format("Wrong length {}: it has only {} characters", field, desc->length));
  // A negative width is itself the right side, counted from the right edge. The box covers only
  // the lowest 4 pixels of the line: x 100, y 20 and width 80 give 100 to 180 across and 32 to 36
  // down.
  window_.fields.push_back({.box = Box(x, y + 12, width < 0 ? width : x + width, y + LineHeight),
                            .offset = desc->offset,
                            .type = type,
                            .editable = editable,
                            .length = Short(length),
                            .right = right,
                            .pick = Short(pick),
                            .page = page_,
                            .caption = desk::FromUtf8(caption)});
}

// Shows the field Period2Str with the window PerSClass as its pick list. If that constant is
// unknown, the field is added with pick 0.
void WindowBuilder::periodField(int x, int y, std::string_view caption) {
  constexpr int width = 170, length = 21;
  const auto periods = builder_.constant("PerSClass");
  if (!periods) faults_.add("there is no window PerSClass to choose periods from");
  typedField(x, y, width, caption, ftUpper, Editable::always, length, "Period2Str", false, periods.value_or(0));
}

void WindowBuilder::searchField(std::string_view caption) { searchField(70, -23, 135, caption); }

// No field of the record is looked up, so offset, type and length keep their initial values.
// Unlike in typedField(), the width has to be positive here.
void WindowBuilder::searchField(int x, int y, int width, std::string_view caption) {
  if (opened())
    window_.fields.push_back(
        {.box = Box(x, y + 12, x + width, y + LineHeight), .page = page_, .caption = desk::FromUtf8(caption)});
}

// The target is stored as an offset in the record, not as a field number, so it can be a field
// that is added later. Without an earlier field, nothing happens.
void WindowBuilder::linkedField(std::string_view field) {
  const FieldDesc *desc = findField(field);
  if (desc && !window_.fields.empty()) window_.fields.back().linked = Short(desc->offset);
}

void WindowBuilder::text(int x, int y, std::string_view text, bool endsAtX) {
  if (opened()) window_.texts.push_back({Short(y), Short(x), endsAtX, page_, desk::FromUtf8(text)});
}

// Adds the control even if no window is open, because a reference has to be returned; begin()
// discards it later. The callers set the values special to their kind through the reference before
// they add anything else.
ControlItem &WindowBuilder::control(Rect box, ControlKind kind, std::string_view caption) {
  opened();
  const Caption parts = this->caption(caption);
  return window_.controls.emplace_back(ControlItem{.box = box,
                                                   .kind = kind,
                                                   .mnemonic = parts.mnemonic,
                                                   .mnemonicPosition = parts.position,
                                                   .page = page_,
                                                   .caption = parts.text});
}

ControlItem *WindowBuilder::fieldControl(int x, int y, int extraWidth, ControlKind kind, std::string_view caption,
                                         std::string_view field) {
  const FieldDesc *desc = findField(field);
  if (!desc) return nullptr;
  // Check boxes can also stand for a field of the type char, radio buttons only for int. Other
  // types are reported, but the control is still added.
  if (desc->type != ftInt && !(kind == ControlKind::checkBox && desc->type == ftChar))
    faults_.add(Format("{} wrong type: {} is no field of the type int",
                       kind == ControlKind::checkBox ? "CheckBox" : "RadioButton", field));
  // The width is estimated from the number of letters after conversion, and an underscore counts
  // as one. "_Active" at x 20 with 20 extra pixels ends at 20 + 7 * 7 + 20 = 89.
  int right = x + int(desk::FromUtf8(caption).size()) * LetterWidth + extraWidth;
  // Buttons of a group end at least one pixel before the right side of its frame. Check boxes
  // count as well, so add the announced number of buttons right after radioGroup().
  if (radiosLeft_ > 0) {
    right = std::min<int>(right, radioEdge_ - 1);
    radiosLeft_--;
  }
  if (x < 0) right = std::min(right, -1); // x counts from the right edge, so `right` has to be negative, too
  ControlItem &item = control(Box(x, y, right, y + 15), kind, caption);
  item.offset = Short(desc->offset);
  return &item;
}

// For a check box, `low` holds whether the value is calculated, not a limit.
void WindowBuilder::checkBox(int x, int y, int value, std::string_view caption, std::string_view field,
                             bool isCalculated) {
  ControlItem *item = fieldControl(x, y, 20, ControlKind::checkBox, caption, field);
  if (!item) return;
  item->value = Short(value);
  item->low = isCalculated;
}

// `value` is the number that belongs to this button, and `high` holds its group.
void WindowBuilder::radioButton(int x, int y, int value, int group, std::string_view caption, std::string_view field) {
  if (ControlItem *item = fieldControl(x, y, 18, ControlKind::radioButton, caption, field)) {
    item->value = Short(value);
    item->high = Short(group);
  }
}

// Call it before the buttons. The frame leaves 7 pixels at the sides and 16 for each line: 3
// buttons from y 50 on give a frame from 41 to 105.
void WindowBuilder::radioGroup(int x, int y, int width, int count, std::string_view title) {
  frame(x - 7, y - 9, x + width + 7, y + LineHeight * count + 7, title);
  radiosLeft_ = count;
  radioEdge_ = Short(x + width + 7);
}

void WindowBuilder::tabButton(int left, int top, int right, int bottom, int tab, int group, std::string_view caption) {
  ControlItem &item = control(Box(left, top, right, bottom), ControlKind::tabButton, caption);
  item.value = Short(tab);
  item.high = Short(group);
}

// A button has no field, so `offset` holds its command instead.
void WindowBuilder::button(int left, int top, int right, int bottom, int command, std::string_view caption) {
  control(Box(left, top, right, bottom), ControlKind::button, caption).offset = Short(command);
}

void WindowBuilder::scrollBar(int left, int top, int right, int bottom) {
  ControlItem &item = control(Box(left, top, right, bottom), ControlKind::scrollBar);
  item.high = 1;
  item.step = 6;
}

// The caption does not go through caption(), so an underscore stays visible. The same is true for
// fields, texts, icons and the headings of row columns.
void WindowBuilder::frame(int left, int top, int right, int bottom, std::string_view caption) {
  if (opened()) window_.frames.push_back({Box(left, top, right, bottom), page_, desk::FromUtf8(caption)});
}

void WindowBuilder::icon(int x, int y, int icon, int pressedIcon, int command, int argument, std::string_view caption) {
  if (opened())
    window_.icons.push_back({Short(icon), Short(pressedIcon), Short(x), Short(y), Short(command), Short(argument),
                             page_, desk::FromUtf8(caption)});
}

// Only the text is kept: the underscore is removed, and the letter it marks is not stored.
void WindowBuilder::menuItem(std::string_view text, int shortcut, int item) {
  if (opened()) window_.menu.push_back({caption(text).text, Short(shortcut), Short(item)});
}

// ---- rows of the record -----------------------------------------------------------------------------------------------

void WindowBuilder::matrix(int left, int top, int right, int bottom, int mostRows) {
  const RowDesc *rows = opened() ? this->rows() : nullptr;
  if (!rows) return faults_.add("GetCurMatRsz missing : the window's record has no rows");
  if (!window_.matrices.empty()) return faults_.add("a window can show one set of rows");
  // The scroll bar is stored as the index of the next control. With 4 controls so far it is 4, so
  // another control added before matrixScrollBar() would be taken for the bar.
  window_.matrices.push_back({.box = Box(left, top, right, bottom),
                              .rowSize = Short(rows->size),
                              .mostRows = Short(mostRows),
                              .page = page_,
                              .scrollBar = Short(int(window_.controls.size()))});
}

void WindowBuilder::matrixScrollBar() {
  if (window_.matrices.empty()) return faults_.add("there are no rows to scroll");
  const Rect &box = window_.matrices[0].box;
  // The bar starts one pixel inside the rows, so that the two borders lie on each other. Rows that
  // end at 400 get a bar from 399 to 415.
  scrollBar(box.right - 1, box.top, box.right + ScrollBarWidth, box.bottom);
}

// The offset counts within a row, not within the record. Call it after matrix(), or it is not
// stored.
void WindowBuilder::matrixKind(std::string_view field) {
  const FieldDesc *desc = findRowField(field, 1);
  if (desc && !window_.matrices.empty()) window_.matrices[0].kindOffset = Short(desc->offset);
}
void WindowBuilder::matrixClosed(std::string_view field) {
  const FieldDesc *desc = findRowField(field, 1);
  if (desc && !window_.matrices.empty()) window_.matrices[0].closedOffset = Short(desc->offset);
}
// Stays in force until the next call or the next window.
void WindowBuilder::columnTab(int tab) { tab_ = Short(tab); }

// Columns are bound to a tab, not to a page as other items are.
MatrixColumn &WindowBuilder::addColumn(int rowKind, int x, std::string_view heading, bool right) {
  return window_.columns.emplace_back(MatrixColumn{
      .rowKind = Short(rowKind), .x = Short(x), .right = right, .tab = tab_, .heading = desk::FromUtf8(heading)});
}

void WindowBuilder::column(int rowKind, int x, std::string_view heading, std::string_view field, bool right, int pick) {
  const FieldDesc *desc = findRowField(field, rowKind);
  if (!desc) return;
  MatrixColumn &column = addColumn(rowKind, x, heading, right);
  column.offset = desc->offset;
  column.type = desc->type;
  column.length = desc->length;
  column.pick = Short(pick);
}

void WindowBuilder::typedColumn(int rowKind, int x, FieldType type, Editable editable, int length,
                                std::string_view field, bool right, int pick, std::string_view heading) {
  // column() returns nothing, so an unchanged count shows that the field was missing. Without this
  // test, the type would be set on the column before it.
  const std::size_t before = window_.columns.size();
  column(rowKind, x, heading, field, right, pick);
  if (window_.columns.size() == before) return;
  MatrixColumn &column = window_.columns.back();
  column.type = type;
  column.editable = editable;
  if (length != -1) column.length = Short(length);
}

void WindowBuilder::labelColumn(int rowKind, int x, std::string_view heading, bool right) {
  if (!opened()) return;
  MatrixColumn &column = addColumn(rowKind, x, heading, right);
  // There is no field behind a label, and -1 cannot be mistaken for the offset of one, as 0 could.
  column.offset = -1;
  column.type = ftLabel;
}

// Has to run after the last field and column, since both results depend on their numbers.
void WindowBuilder::finishMatrix() {
  if (window_.matrices.empty()) return;
  MatrixArea &matrix = window_.matrices[0];
  // Starting with 1 makes the loop below run once even if all columns are on tab 0.
  int lastTab = 1;
  for (const MatrixColumn &column : window_.columns) lastTab = std::max<int>(lastTab, column.tab);
  // Which columns a row shows depends on the chosen tab and on the kind of the row. `cellsPerRow` is the largest number
  // of columns that are shown together.
  for (const MatrixColumn &any : window_.columns)
    for (int tab = 1; tab <= lastTab; tab++) {
      // Columns on tab 0 count for every tab. If a kind of row has 2 of them, 3 on tab 1 and 4 on
      // tab 2, the tabs show 5 and 6 columns, and 6 is the result.
      const auto cells = std::ranges::count_if(window_.columns, [&](const MatrixColumn &column) {
        return column.rowKind == any.rowKind && (column.tab == 0 || column.tab == tab);
      });
      matrix.cellsPerRow = std::max(matrix.cellsPerRow, Short(int(cells)));
    }
  // Fields are numbered from 1 on, and the cells continue after the last field.
  matrix.firstCell = Short(int(window_.fields.size()) + 1);
}

// ---- records of a list -------------------------------------------------------------------------------------------------

void WindowBuilder::listArea(int left, int top, int right, int bottom) {
  if (!opened()) return;
  // The index of the bar is the number of controls so far, so this has to come before the bar is
  // added.
  window_.listAreas.push_back({Box(left, top, right, bottom), Short(int(window_.controls.size()))});
  ControlItem &bar = control(Box(right - 1, top, right + ScrollBarWidth, bottom), ControlKind::scrollBar);
  bar.value = bar.low = bar.high = 1;
  bar.step = 9;
}

void WindowBuilder::listColumn(int x, int headingX, std::string_view heading, std::string_view field, bool right,
                               std::string_view key) {
  const FieldDesc *desc = findField(field);
  if (!desc) return;
  // A key has to belong to the register of the window. An empty one is accepted as no key, and an
  // unknown one is reported but still stored.
  const auto &keys = builder_.language.records[recordNumber()].keys;
  if (!key.empty() && std::ranges::find(keys, key, &KeyDesc::name) == keys.end())
    faults_.add(Format("{} is no key to sort by", key));
  // Headings of a list have a letter for the keyboard, unlike those of row columns.
  const Caption caption = this->caption(heading);
  window_.listColumns.push_back({.offset = desc->offset,
                                 .x = Short(x),
                                 .headingX = Short(headingX),
                                 .type = desc->type,
                                 .length = desc->length,
                                 .right = right,
                                 .mnemonic = caption.mnemonic,
                                 .mnemonicPosition = caption.position,
                                 .key = std::string(key),
                                 .heading = caption.text});
}

void WindowBuilder::typedListColumn(int x, int headingX, std::string_view heading, FieldType type,
                                    std::string_view field, bool right, std::string_view key, int length) {
  // As in typedColumn(), an unchanged count means that the field was missing and there is no new
  // column to change.
  const std::size_t before = window_.listColumns.size();
  listColumn(x, headingX, heading, field, right, key);
  if (window_.listColumns.size() == before) return;
  window_.listColumns.back().type = type;
  // Records that the type was given here and was not taken from the field.
  window_.listColumns.back().typed = 1;
  if (length != -1) window_.listColumns.back().length = Short(length);
}

// ---- pages --------------------------------------------------------------------------------------------------------------

void WindowBuilder::page(int page, int height, bool toBottom, std::string_view caption, std::string_view focus) {
  // If the focus field is missing, no page is added and `page_` keeps its value, so the items that
  // follow land on the previous page.
  const FieldDesc *field = findField(focus);
  if (!field) return;
  // Set this before the caption is added, because text() puts it on the current page.
  page_ = Short(page);
  window_.pages.push_back({Short(height), toBottom, Short(field->offset)});
  if (page != 0 && !caption.empty()) text(10, 14, caption);
}

void WindowBuilder::pageTabs(int count) {
  if (window_.pages.empty()) return faults_.add("there are no pages");
  // Call page() first, since the tabs are placed by the height of the page added last.
  const int y = window_.pages.back().height - 24;
  for (int i = 1; i <= count; i++) {
    // The tabs are 29 pixels wide, 30 apart, and count from the right edge. With 3 tabs, x is -97,
    // -67 and -37, so the last one reaches from -46 to -17.
    const int x = 30 * i - 30 * count - 37;
    control(Box(x - 9, y + 6, x + 20, y + 26), ControlKind::pageTab, std::to_string(i)).high = Short(i);
  }
}

// Uses the height of the first page, so all tabs stand on one line even if the pages differ. With
// a height of 300 they reach from 282 to 302. `high` holds the page that the tab belongs to.
void WindowBuilder::pageTab(int page, int left, int right, std::string_view caption) {
  if (window_.pages.empty()) return faults_.add("there are no pages");
  const int bottom = window_.pages[0].height;
  control(Box(left, bottom - 18, right, bottom + 2), ControlKind::pageTab, caption).high = Short(page);
}
