// The family of the standard forms: one head, one foot and one grid, and the parts that a form is put together from.
//
// Places are points on a page that is 600 wide. The fields are those of language/lists/form-fields.txt.
#pragma once

#include "core/printing.h"
#include "database/records/records.h"
#include "registers/DocVc.h"

#include <vector>

// Codes of the styles.
namespace Style {
constexpr std::string_view body = "BODY", caption = "CAPTION", heading = "HEADING", small = "SMALL",
                           address = "ADDRESS", company = "COMPANY", title = "TITLE", large = "LARGE";
constexpr std::string_view strong = "STRONG"; // what the reader looks for
constexpr std::string_view code39 = "CODE_39", ean13 = "EAN_13";
} // namespace Style
void StoreStyles();

// A value with what it is.
struct Fact {
  std::string_view caption;
  int code = 0;
  bool strong = false;
  int width = 0; // in a strip; 0: its share of what the others leave
};
constexpr bool strong = true;
using Facts = std::vector<Fact>;

struct Area {
  int x, y, width, height;
};

struct Column {
  std::string_view heading;
  int code;
  int width; // 0: what the others leave
  Alignment side = alignLeft;
};
using Columns = std::vector<Column>;

// A form that is being made, from the top downwards. It is stored at the end of the statement.
class Page {
public:
  static constexpr int left = 40, right = 570, middle = 305; // the address lies behind the window of the envelope

  Page(std::string_view code, int kind);
  ~Page();

  // ---- the head
  Page &head(std::string_view title, const Facts &facts);
  Page &headByField(int title, const Facts &facts);
  Page &recipient(int address, std::string_view caption = {});
  Page &beside(std::string_view caption, int address, int name = 0, int x = left); // a second address
  // Four in a line. One without a field gives its place to the fact before it.
  Page &facts(const Facts &facts);

  // ---- the body
  Page &paragraph(std::string_view caption, int code); // a fact that has the line for itself
  Page &letter(int code, int lines);
  Page &rows(const Columns &columns, int count = 20, int step = 15);
  Page &totals(const Facts &facts, int currency = 0); // at the right
  Page &vatLines();                                   // at the left of the totals
  // In a frame across the page; the last one is an amount. It stands only on pages where that has a value, or the field.
  Page &strip(const Facts &facts, int currency = 0, int code = 0);
  Page &signatures(std::initializer_list<std::string_view> captions);

  // ---- the foot
  Page &companyFoot(); // of papers that leave the house

  // ---- anywhere
  Page &text(std::string_view text, int x, int y, int width, std::string_view style, Alignment side = alignLeft);
  // Where the field is empty, nobody needs to read what it would be.
  Page &caption(const Fact &fact, int x, int y, int width, std::string_view style, Alignment side = alignLeft);
  Page &field(int code, int x, int y, int width, std::string_view style, Alignment side = alignLeft, int step = 0);
  // Lines below each other. Long ones go on in the next, and all are smaller when there is no room for them.
  Page &block(int code, const Area &place, std::string_view style, int step);
  Page &fact(const Fact &fact, int x, int y, int width, Alignment side = alignLeft); // at the left of up to two lines
  Page &rule(int y, int from = left, int to = right, int code = 0); // with a field it stands only above a value

private:
  DocVc::Row &add(int kind, int x, int y, int width, int height, std::string_view style);
  void headFacts(const Facts &facts);
  int below(int height); // takes so much of the page, and answers where that begins

  Record<DocVc> form_;
  int y_ = 0, end_; // of the parts so far, and where they must end
};

inline bool formsFit = true; // each on its page
void StoreForms();
