/*
 * Builds paper forms from texts, fields, frames and lines, and stores them and the text styles as
 * records. Chained calls on a Page append rows to its form, until the destructor checks the
 * length, reverses the rows and inserts the record. Parts of the body start at the cursor y_,
 * which below() moves down, so they stand in the order of the calls. The head and the addresses
 * have fixed places and set the cursor outright, so they must come before the body.
 */
#include "page.h"

#include "documents/forms/drawing.h"
#include "lists/form-fields.h"
#include "registers/StyleVc.h"

#include <algorithm>
#include <cstdio>

namespace {

struct Face {
  std::string_view code, comment, font;
  std::int16_t size, style = plainStyle;
};
constexpr std::string_view sans = "Arial";
// HeightOf() reads the size from the entry it finds, so a style of a text or field must be listed
// here. Sizes up to 9 give boxes of 14 points, size 20 gives 25.
constexpr Face faces[] = {
    {Style::address, "Addresses, and elements without a style", sans, 10},
    {Style::body, "Rows and values", sans, 9},
    {Style::caption, "What a value is", sans, 7},
    {Style::heading, "Headings of columns", sans, 7, boldStyle},
    {Style::small, "The foot of the page", sans, 8},
    {Style::strong, "What the reader looks for", sans, 10, boldStyle},
    {Style::company, "The name of the company", sans, 12, boldStyle},
    {Style::title, "What the paper is", sans, 20},
    {Style::large, "Labels of parcels", sans, 20, boldStyle},
    {Style::code39, "Bar code: items and serial numbers", "Code 39", 24},
    {Style::ean13, "Bar code: item codes of digits", "EAN-13", 32},
    {"CODE_128", "Bar code: payments", "Code 128", 28},
    {"OCR", "The OCR line", "OCR B", 10},
};

// The height of a box that has room for one line of text in this style.
int HeightOf(std::string_view style) { return std::max(std::ranges::find(faces, style, &Face::code)->size + 5, 14); }

// Line widths. Without decimals, as companies differ in the decimal separator.
constexpr std::string_view hairline = "0", onePoint = "1";

constexpr int width = Page::right - Page::left;
constexpr int companyTop = 8, top = 28, addressTop = 112, addressHeight = 80;
// Forms begin 12 points below the edge of the paper. Some printers cannot print on the last 36 points of an A4 page.
constexpr int bottom = 842 - 12 - 36, footTop = bottom - 66;
constexpr int factHeight = 30, factStep = 10, totalStep = 15, addressStep = 13, footStep = 11;
constexpr int columnGap = 5; // space after texts that are aligned left, so that they do not touch the next column

} // namespace

void StoreStyles() {
  for (const Face &face : faces) {
    Record<StyleVc> style(
        {face.code, face.comment, face.font, face.size, face.style, face.font, face.size, face.style});
    InsertRecord(style);
  }
}

Page::Page(std::string_view code, int kind) : end_(bottom) {
  form_->Code = code;
  form_->FormKind = static_cast<std::int16_t>(kind);
  form_->Copies = 1;
  form_->LPLines = 66;
  form_->FormFeed = 1;
}

// Stores the form, with its elements in reverse order: the program draws the last one first. So a PDF has its texts in
// the order in which they are read.
Page::~Page() {
  // Elements placed directly with text() or field() do not move y_, so they do not count. A form
  // that is too long is stored all the same.
  if (y_ > end_) {
    std::fprintf(stderr, "%s is %d points too long\n", form_->Code.str().c_str(), y_ - end_);
    formsFit = false;
  }
  std::ranges::reverse(form_.rows());
  InsertRecord(form_);
}

// ---- elements -------------------------------------------------------------------------------------------------------

DocVc::Row &Page::add(int kind, int x, int y, int wide, int height, std::string_view style) {
  AddRow(*form_, {static_cast<std::int16_t>(kind), x, y, x + wide, y + height, style});
  return form_.rows().back();
}

Page &Page::text(std::string_view text, int x, int y, int wide, std::string_view style, Alignment side) {
  DocVc::Row &element = add(FormElement::text, x, y, wide, HeightOf(style), style);
  element.Text = text;
  element.Align = side;
  return *this;
}

Page &Page::caption(const Fact &fact, int x, int y, int wide, std::string_view style, Alignment side) {
  text(fact.caption, x, y, wide, style, side);
  form_.rows().back().FieldCode = static_cast<std::int16_t>(fact.code);
  return *this;
}

// Texts are cut off at the edge of their box, so that they never cover the next value. Amounts are never cut off.
Page &Page::field(int code, int x, int y, int wide, std::string_view style, Alignment side, int step) {
  DocVc::Row &element = add(FormElement::field, x, y, wide, HeightOf(style), style);
  element.FieldCode = static_cast<std::int16_t>(code);
  element.Align = side;
  element.RowStep = static_cast<std::int16_t>(step);
  element.Clip = side == alignLeft;
  return *this;
}

Page &Page::block(int code, const Area &place, std::string_view style, int step) {
  field(code, place.x, place.y, place.width, style, alignLeft, step);
  // For two lines of 10 points, fact() asks for a height of 20. The extra point makes the box 21
  // high, so that a long value can shrink.
  form_.rows().back().Bottom = place.y + place.height + 1; // a text shrinks only if its box is higher than two lines
  return *this;
}

Page &Page::fact(const Fact &fact, int x, int y, int wide, Alignment side) {
  if (!fact.caption.empty()) caption(fact, x, y, wide, Style::caption, side);
  const int top = y + (fact.strong ? 9 : 10);
  const auto style = fact.strong ? Style::strong : Style::body;
  if (side != alignLeft) return field(fact.code, x, top, wide, style, side);
  return block(fact.code, {x, top, wide, y + factHeight - top}, style, factStep);
}

// Draws a black line as a frame without height, as elements of the kind line are printed in blue.
Page &Page::rule(int y, int from, int to, int code) {
  add(FormElement::frame, from + 2, y, to - from - 4, 0, hairline).FieldCode = static_cast<std::int16_t>(code);
  return *this;
}

// Returns the old cursor: with y_ at 192, below(30) returns 192 and leaves 222.
int Page::below(int height) { return std::exchange(y_, y_ + height); }

// ---- the head -------------------------------------------------------------------------------------------------------

Page &Page::head(std::string_view title, const Facts &facts) {
  text(title, middle, top, right - middle, Style::title);
  headFacts(facts);
  return *this;
}

Page &Page::headByField(int title, const Facts &facts) {
  field(title, middle, top, right - middle, Style::title);
  headFacts(facts);
  return *this;
}

void Page::headFacts(const Facts &facts) {
  constexpr int y = top + 30, page = 40;
  // Counting at least two facts avoids a division by zero for an empty list. One or two facts get
  // 225 / 2 = 112 points each, three get 75.
  const int each = (right - middle - page) / std::max<int>(facts.size(), 2);
  for (int x = middle; const Fact &one : facts) fact(one, std::exchange(x, x + each), y, each - columnGap);
  fact({"Page", FormField::page}, right - page, y, page, alignRight);
  field(FormField::companyName, left, companyTop, width, Style::company);
  field(FormField::copyText, left, y + 9, middle - left, Style::strong);
  // Without an address, the body begins here, at 102. recipient() and beside() both set the cursor
  // to 192, so their order does not matter.
  y_ = addressTop - 10;
}

Page &Page::recipient(int address, std::string_view caption) {
  if (!caption.empty()) this->caption({caption, address}, middle, addressTop - 10, right - middle, Style::caption);
  y_ = addressTop + addressHeight;
  return block(address, {middle, addressTop, right - middle, addressHeight}, Style::address, addressStep);
}

Page &Page::beside(std::string_view caption, int address, int name, int x) {
  constexpr int wide = middle - left - 10;
  this->caption({caption, name ? name : address}, x, addressTop - 10, wide, Style::caption);
  // A name takes two lines from the address, which then starts at 133 with 59 points instead of at
  // 113 with 79. Either way it ends at 192.
  const int nameHeight = name ? 2 * factStep : 0;
  if (name) block(name, {x, addressTop + 1, wide, nameHeight}, Style::body, factStep);
  y_ = addressTop + addressHeight;
  return block(address, {x, addressTop + 1 + nameHeight, wide, addressHeight - 1 - nameHeight}, Style::body,
               addressStep);
}

Page &Page::facts(const Facts &facts) {
  constexpr int inLine = 4;
  for (int i = 0, y = 0; i < std::ssize(facts); i++) {
    if (i % inLine == 0) y = below(factHeight);
    if (!facts[i].code) continue;
    // Empty places after a fact, and those beyond the end of the list, widen it up to the end of
    // its line. If one empty place follows the second of four, end is 3 and the width is 2 * 530 /
    // 4 - 5 = 260. The size is tested first, so that facts[end] is not read beyond the list.
    int end = i + 1;
    while (end % inLine != 0 && (end >= std::ssize(facts) || facts[end].code == 0)) end++;
    fact(facts[i], left + i % inLine * width / inLine, y, (end - i) * width / inLine - columnGap);
  }
  return *this;
}

// ---- the body -------------------------------------------------------------------------------------------------------

Page &Page::paragraph(std::string_view caption, int code) { return facts({{caption, code}, {}, {}, {}}); }

Page &Page::letter(int code, int lines) {
  const int y = below(factHeight + (lines - 1) * addressStep);
  return field(code, left, y + 4, width, Style::body, alignLeft, addressStep);
}

Page &Page::rows(const Columns &columns, int count, int step) {
  // 20 lines of 15 points reserve 340. Measured from the top of the part, the headings stand at 8,
  // the line under them at 21 and the first row at 26. The rows end at 326, before the closing
  // line at 334.
  const int y = below(30 + count * step + 10) + 8;
  // Each column of width 0 gets all of the spare width, so at most one column may have it. A
  // second one would push the others beyond the right edge.
  int spare = width;
  for (const Column &column : columns) spare -= column.width;
  for (int x = left; const Column &column : columns) {
    const int wide = column.width ? column.width : spare, inside = wide - (column.side == alignLeft ? columnGap : 0);
    if (!column.heading.empty()) text(column.heading, x, y, inside, Style::heading, column.side);
    field(column.code, x, y + 18, inside, Style::body, column.side, step);
    if (GoesOnBelow(column.code)) form_.rows().back().Clip = false;
    x += wide;
  }
  form_->PageRows = static_cast<std::int16_t>(count);
  add(FormElement::frame, left + 2, y + 13, width - 4, 0, onePoint);
  return rule(y_ - 6);
}

Page &Page::totals(const Facts &facts, int currency) {
  constexpr int from = 380, amounts = 470;
  for (const Fact &one : facts) {
    // The line takes 5 points more: two plain facts and then a strong one need 15 + 15 + 5 + 15 =
    // 50.
    if (one.strong && facts.size() > 1) rule(below(5) + 2, from, right, one.code);
    const int y = below(totalStep);
    const auto style = one.strong ? Style::strong : Style::body;
    caption(one, from, y, amounts - from, style);
    if (one.strong && currency) field(currency, from + 50, y, amounts - from - 50, style);
    field(one.code, amounts, y, right - amounts, style, alignRight);
  }
  return *this;
}

Page &Page::vatLines() {
  // The columns are placed at the cursor without moving it, so that totals() can start at the same
  // height. Call this before totals(), as the cursor is below the totals afterwards.
  const struct {
    Fact fact;
    int x, width;
    Alignment side;
    int step;
  } columns[] = {{{"VAT %", FormField::vatLineRateOrExempt}, left, 50, alignLeft, 12},
                 {{"Base", FormField::vatLineNet}, 90, 75, alignRight, 12},
                 {{"VAT", FormField::vatLineVAT}, 165, 75, alignRight, 12},
                 {{"VAT in home currency", FormField::vatSumInHomeCurrency}, 250, 95, alignRight, 0}};
  for (const auto &[one, x, wide, side, step] : columns)
    caption(one, x, y_ + 2, wide, Style::heading, side)
        .field(one.code, x, y_ + totalStep, wide, Style::body, side, step);
  return *this;
}

Page &Page::strip(const Facts &facts, int currency, int code) {
  constexpr int margin = 8;
  const int y = below(53) + 10;
  // Without a code of its own, the frame follows the last fact, so the list must not be empty
  // then.
  add(FormElement::frame, left + 2, y, width - 4, 38, onePoint).FieldCode =
      static_cast<std::int16_t>(code ? code : facts.back().code);
  int spare = width - 2 * margin, sharing = 0;
  for (const Fact &one : facts) spare -= one.width, sharing += one.width == 0;
  for (int x = left + margin; const Fact &one : facts) {
    const bool isLast = &one == &facts.back();
    // With widths of 100, 0 and 0, the two last facts share 514 - 100 = 414 points, 207 each. The
    // division is reached only for a width of 0, so sharing is at least 1.
    const int wide = one.width ? one.width : spare / sharing;
    // fact() puts a strong value 9 points below its caption at y + 5, so the currency at y + 14 is
    // level with it.
    if (isLast && currency) field(currency, x + 2 * margin, y + 14, 40, Style::strong);
    fact(one, x, y + 5, isLast ? right - margin - x : wide - columnGap, isLast ? alignRight : alignLeft);
    x += wide;
  }
  return *this;
}

Page &Page::signatures(std::initializer_list<std::string_view> captions) {
  // 46 points are left for the signature. The caption starts 2 below the line and is 14 high,
  // which makes 62. Captions after the first all go to the middle, so there is room for two.
  const int y = below(62) + 46;
  for (int x = left; const std::string_view caption : captions) {
    rule(y, x, x + 230).text(caption, x, y + 2, 230, Style::caption);
    x = middle;
  }
  return *this;
}

// ---- the foot -------------------------------------------------------------------------------------------------------

Page &Page::companyFoot() {
  constexpr int y = footTop + 5, line = footStep, addressWidth = 160;
  // The body must now end at 728 instead of 794. The destructor is what compares this, so the foot
  // may be added at any point of the chain.
  end_ = footTop;
  rule(footTop);
  field(FormField::companyName, left, y, width, Style::small);
  block(FormField::companyAddress, {left, y + line, addressWidth - columnGap, bottom - y - line}, Style::small, line);
  const struct {
    Fact above, below;
    int width;
  } columns[] = {
      {{"Telephone", FormField::companyTelephone}, {"Fax", FormField::companyFax}, 90},
      {{"Registration no.", FormField::companyRegistrationNumber}, {"VAT no.", FormField::companyVATNumber}, 100},
      {{"Bankgiro / bank", FormField::companyBankAccount}, {"Postgiro", FormField::companyPaymentAccount}, 180}};
  // The address and the columns fill the line exactly: 160 + 90 + 100 + 180 = 530.
  for (int x = left + addressWidth; const auto &column : columns) {
    for (int top = y + line; const Fact &one : {column.above, column.below}) {
      caption(one, x, top + 1, column.width - columnGap, Style::caption)
          .field(one.code, x, top + line - 1, column.width - columnGap, Style::small);
      top += 2 * line;
    }
    x += column.width;
  }
  return field(FormField::companyText, middle, y, right - middle, Style::small, alignRight);
}
