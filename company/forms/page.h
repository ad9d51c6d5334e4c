// Describes the standard forms. They are put together from the parts of Page, so all have the same head and foot.
//
// Coordinates are in points, on a page that is 600 points wide. Field codes are those of
// language/lists/form-fields.txt.
#pragma once

#include "core/printing.h"
#include "database/records/records.h"
#include "registers/DocVc.h"

#include <vector>

// Codes of the text styles.
namespace Style {
constexpr std::string_view body = "BODY", caption = "CAPTION", heading = "HEADING", small = "SMALL",
                           address = "ADDRESS", company = "COMPANY", title = "TITLE", large = "LARGE";
constexpr std::string_view strong = "STRONG"; // for the most important values
constexpr std::string_view code39 = "CODE_39", ean13 = "EAN_13";
} // namespace Style
void StoreStyles();

// A fact is a field of the document with its caption, such as "Due date".
struct Fact {
  std::string_view caption;
  int code = 0;
  bool strong = false;
  int width = 0; // only for strip(); 0: an equal share of the remaining width
};
constexpr bool strong = true;
using Facts = std::vector<Fact>;

struct Area {
  int x, y, width, height;
};

struct Column {
  std::string_view heading;
  int code;
  int width; // 0: the width that the other columns leave
  Alignment side = alignLeft;
};
using Columns = std::vector<Column>;

// Builds a form from top to bottom. The destructor stores the form, so that one statement describes and stores it.
class Page {
public:
  // An address at `middle` is visible in the window of an envelope.
  static constexpr int left = 40, right = 570, middle = 305;

  Page(std::string_view code, int kind);
  ~Page();

  // ---- the head
  Page &head(std::string_view title, const Facts &facts);
  Page &headByField(int title, const Facts &facts);
  Page &recipient(int address, std::string_view caption = {});
  Page &beside(std::string_view caption, int address, int name = 0, int x = left); // a second address
  // Adds lines of four facts. If a fact has no field, the fact before it gets its place, too.
  Page &facts(const Facts &facts);

  // ---- the body
  Page &paragraph(std::string_view caption, int code); // one fact over the whole line
  Page &letter(int code, int lines);
  Page &rows(const Columns &columns, int count = 20, int step = 15);
  Page &totals(const Facts &facts, int currency = 0); // on the right
  Page &vatLines();                                   // on the left of the totals
  // Facts in a frame across the page. The last one is an amount. The frame is printed only on pages on which the field
  // `code` has a value. `code` defaults to the field of the last fact.
  Page &strip(const Facts &facts, int currency = 0, int code = 0);
  Page &signatures(std::initializer_list<std::string_view> captions);

  // ---- the foot
  Page &companyFoot(); // for documents that go to customers and suppliers

  // ---- anywhere
  Page &text(std::string_view text, int x, int y, int width, std::string_view style, Alignment side = alignLeft);
  // Draws the caption of a fact. The caption is left out if the field is empty.
  Page &caption(const Fact &fact, int x, int y, int width, std::string_view style, Alignment side = alignLeft);
  Page &field(int code, int x, int y, int width, std::string_view style, Alignment side = alignLeft, int step = 0);
  // Several lines of text. Long ones are wrapped, and all are printed smaller if there is not enough room.
  Page &block(int code, const Area &place, std::string_view style, int step);
  // A caption, and below it the field's value. If the value is aligned left, it may have two lines.
  Page &fact(const Fact &fact, int x, int y, int width, Alignment side = alignLeft);
  // A horizontal line. If `code` is given, the line is printed only if this field has a value.
  Page &rule(int y, int from = left, int to = right, int code = 0);

private:
  DocVc::Row &add(int kind, int x, int y, int width, int height, std::string_view style);
  void headFacts(const Facts &facts);
  int below(int height); // reserves this height below the last part; returns its top

  Record<DocVc> form_;
  int y_ = 0, end_; // `y_`: bottom of the last part; `end_`: the form may not be longer than this
};

inline bool formsFit = true; // false if a form is longer than its page
void StoreForms();
