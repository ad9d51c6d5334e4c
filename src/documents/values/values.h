// The values that a document prints on its form. A form only knows field codes (language/lists/form-fields.txt). Each
// kind of document has a class that returns the value for a code:
//
//   DocValue head(const DocField &field) const override {
//     switch (field.code) {
//     case FormField::nameAndAddress: return Lines({order_.Addr0, order_.Addr1, order_.Addr2, order_.Addr3});
//     case FormField::date: return order_.OrdDate;
//     case FormField::exchangeRate: return {order_.ExchRate, ftDec4};
//     default: return DocValue::unknown();
//     }
//   }
//
// A value is worked out when a form asks for it, so a field that no form has costs nothing.
#pragma once

#include "definitions/language.h"
#include "definitions/record.h"
#include "lists/form-fields.h"
#include "output/documents.h"
#include "output/value.h"

#include <span>
#include <string>
#include <vector>

// What is printed for a field: nothing, a text, or several lines below each other.
class DocValue {
public:
  DocValue() = default; // nothing is printed
  DocValue(const m4val &amount, FieldType type = ftAmount);
  template <class T>
  requires std::constructible_from<FieldValue, const T &> DocValue(const T &value) { add(FieldValue(value).shown()); }
  template <class T> DocValue(const T &value, FieldType type) requires(!std::same_as<T, m4val>) {
    add(FieldValue(value, type).shown());
  }
  static DocValue unknown(); // the document has no such field; the form then prints " X "

  bool isKnown() const { return known_; }
  const std::vector<std::string> &lines() const { return lines_; }
  std::string_view text() const { return lines_.empty() ? std::string_view() : lines_.front(); }
  void add(std::string_view line) { lines_.emplace_back(line); }

private:
  std::vector<std::string> lines_;
  bool known_ = true;
};

DocValue Lines(std::initializer_list<std::string_view> lines); // empty lines are left out
DocValue LineOf(const DocValue &block, int line);              // lines count from 1
DocValue When(bool condition, DocValue value);                 // if false: nothing; an unknown field stays unknown
DocValue FirstKnown(DocValue own, DocValue other);             // `other` if `own` is unknown

struct DocField {
  int code = 0;
  std::string_view parameter; // the text that the form has behind the code
  int page = 1;               // number of the page within the copy
};

// Data by which the form for a document is chosen.
struct FormWanted {
  BlockNumber block = 0; // the settings that list the forms
  Register series = 0;   // the register whose number series the settings may name
  std::int32_t serial = -1;
  Str<5> language, secondLanguage; // the second is used if no entry is for the first
  Str<20> form;                    // if the record names its form itself; there is no `block` then
};

enum class Stamp { none, draft, copy };

// Labels across and down a sheet, and how many points they are apart.
struct LabelGrid {
  int columns = 1, rows = 1, across = 0, down = 0;

  std::size_t cells() const { return columns * rows; }
};

// One document. It keeps a reference to its record, and must not outlive the record.
class DocValues {
public:
  virtual ~DocValues() = default;

  int type = 0; // DocType
  str255 title; // of the print job
  FormWanted form;
  int rowCount = 0;
  Stamp stamp = Stamp::none;
  bool withoutCopies = false; // the first form is printed once, even if its settings ask for more copies
  DocumentRecipient recipient;
  // For a sheet of labels: the cells of the sheet, and the label in each. The sheet has no values itself.
  LabelGrid grid;
  std::vector<const DocValues *> labels;

  // The value of a field in one row. If the field does not belong to the rows, it is unknown for any index.
  virtual DocValue row(int /*code*/, int /*index*/) const { return DocValue::unknown(); }
  virtual DocValue total(const DocField &) const { return DocValue::unknown(); } // printed on the last page only
  virtual DocValue head(const DocField &) const { return DocValue::unknown(); }  // on every page

protected:
  void entitle(int languageText, const DocValue &what = {});
};

template <class Rows> const auto &RowOrEmpty(const Rows &rows, int index) {
  static const typename Rows::value_type empty{};
  return index >= 0 && index < std::ssize(rows) ? rows[index] : empty;
}

// The document of a record with a number, which becomes part of the title.
template <class T> class RecordValues : public DocValues {
public:
  RecordValues(int kind, const T &record, BlockNumber forms, int titleText) : record_(record) {
    type = kind;
    entitle(titleText, record.SerNr);
    form = {.block = forms, .series = T::number, .serial = record.SerNr};
    if constexpr (requires { T::rowsField; }) rowCount = static_cast<int>(RowsOf(record).size());
  }

protected:
  const auto &rowAt(int index) const { return RowOrEmpty(RowsOf(record_), index); }

  const T &record_;
};

// A printed line for a row of the document. If a text is too long for its column, the row gets further lines with
// `part` 1, 2 and so on, which show only the rest of the text.
struct DocLine {
  int row, part = 0;
};
std::vector<DocLine> OneLineEach(int rows);

// The page that is being printed.
struct DocPage {
  int number = 1, count = 1; // number of this page, and of all pages in the copy
  std::span<const DocLine> lines;
  std::string_view copyText;
};

// The value of a field on a page. A field of the rows has a text for each line of the page. Fields that all documents
// have, such as the company's name and the page number, are included.
DocValue DocFieldValue(const DocValues &document, int code, std::string_view parameter, const DocPage &page);
bool IsCommonField(int code);
