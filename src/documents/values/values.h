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
  DocValue() = default; // an empty value: the field prints nothing
  DocValue(const m4val &amount, FieldType type = ftAmount);
  template <class T>
  requires std::constructible_from<FieldValue, const T &> DocValue(const T &value) { add(FieldValue(value).shown()); }
  template <class T> DocValue(const T &value, FieldType type) requires(!std::same_as<T, m4val>) {
    add(FieldValue(value, type).shown());
  }
  static DocValue unknown(); // for a field that the document does not have: the form prints " X "

  bool isKnown() const { return known_; }
  const std::vector<std::string> &lines() const { return lines_; }
  std::string_view text() const { return lines_.empty() ? std::string_view() : lines_.front(); }
  void add(std::string_view line) { lines_.emplace_back(line); }

private:
  std::vector<std::string> lines_;
  bool known_ = true;
};

DocValue Lines(std::initializer_list<std::string_view> lines); // leaves out empty lines
DocValue LineOf(const DocValue &block, int line);              // returns one line of `block`; 1 is the first
// Returns `value` if the condition is true, otherwise an empty value.
DocValue When(bool condition, DocValue value);
DocValue FirstKnown(DocValue own, DocValue other); // returns `other` if `own` is DocValue::unknown()

struct DocField {
  int code = 0;
  std::string_view parameter; // text that the form has for this field, such as a caption
  int page = 1;               // number of the page; each copy begins with page 1
};

// What decides which form is used for a document.
struct FormWanted {
  BlockNumber block = 0; // the settings that list the forms
  // The register and the number of the record. The form can depend on them: the invoices 1000 to 1999, for example, can
  // have a form of their own.
  Register series = 0;
  std::int32_t serial = -1;
  // If there is no form for `language`, the form for `secondLanguage` is used.
  Str<5> language, secondLanguage;
  Str<20> form; // code of the form, if the record itself names it
};

enum class Stamp { none, draft, copy };

// How labels lie on a sheet: their columns and rows, and the distance from one label to the next in points.
struct LabelGrid {
  int columns = 1, rows = 1, across = 0, down = 0;

  std::size_t cells() const { return columns * rows; }
};

// A document that is going to be printed. The record that it prints must exist as long as this object.
class DocValues {
public:
  virtual ~DocValues() = default;

  int type = 0; // number of the kind of document (DocType)
  str255 title; // title of the print job
  FormWanted form;
  int rowCount = 0;
  Stamp stamp = Stamp::none;
  bool withoutCopies = false; // true: one copy of the main form is enough, as for a draft
  DocumentRecipient recipient;
  // Only for a sheet of labels: how the labels lie on the sheet, and the label at each position. A sheet has no other
  // values.
  LabelGrid grid;
  std::vector<const DocValues *> labels;

  // The value of a field in the row `index`. If the rows of this document do not have the field, returns
  // DocValue::unknown() for every index.
  virtual DocValue row(int /*code*/, int /*index*/) const { return DocValue::unknown(); }
  // The value of a field that is printed only on the last page, such as the sum of an invoice.
  virtual DocValue total(const DocField &) const { return DocValue::unknown(); }
  // The value of a field that is printed on every page, such as the customer's address.
  virtual DocValue head(const DocField &) const { return DocValue::unknown(); }

protected:
  void entitle(int languageText, const DocValue &what = {});
};

template <class Rows> const auto &RowOrEmpty(const Rows &rows, int index) {
  static const typename Rows::value_type empty{};
  return index >= 0 && index < std::ssize(rows) ? rows[index] : empty;
}

// Base class for the document of a numbered record. The number becomes a part of the title.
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

// A printed line of a row. A long text takes several lines: `part` counts them from 0.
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

// Returns what a field prints on a page. For a field in the rows, this is a text for each line.
DocValue DocFieldValue(const DocValues &document, int code, std::string_view parameter, const DocPage &page);
bool IsCommonField(int code);
