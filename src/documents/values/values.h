// What a document has to say to its form. A form only knows field codes (language/lists/form-fields.txt); each kind of
// document answers them from its records:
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

// What stands in a field: nothing, a text, or lines below each other.
class DocValue {
public:
  DocValue() = default; // nothing is printed
  DocValue(const m4val &amount, FieldType type = ftAmount);
  template <class T>
  requires std::constructible_from<FieldValue, const T &> DocValue(const T &value) { add(FieldValue(value).shown()); }
  template <class T> DocValue(const T &value, FieldType type) requires(!std::same_as<T, m4val>) {
    add(FieldValue(value, type).shown());
  }
  static DocValue unknown(); // the document has no such field, which the form shows with " X "

  bool isKnown() const { return known_; }
  const std::vector<std::string> &lines() const { return lines_; }
  std::string_view text() const { return lines_.empty() ? std::string_view() : lines_.front(); }
  void add(std::string_view line) { lines_.emplace_back(line); }

private:
  std::vector<std::string> lines_;
  bool known_ = true;
};

DocValue Lines(std::initializer_list<std::string_view> lines); // those that are empty leave no gap
DocValue LineOf(const DocValue &block, int line);              // from 1
DocValue When(bool condition, DocValue value);                 // else nothing, but an unknown field stays unknown
DocValue FirstKnown(DocValue own, DocValue other); // for a document that shares the fields of several others

struct DocField {
  int code = 0;
  std::string_view parameter; // what the form has written beside the code
  int page = 1;               // within the copy
};

// What the form of a document is chosen by.
struct FormWanted {
  BlockNumber block = 0; // the settings that list the forms
  Register series = 0;   // the register whose number series the settings may name
  std::int32_t serial = -1;
  Str<5> language, secondLanguage; // the second is tried when no entry takes the first
  Str<20> form;                    // in place of a block, where the record names its own
};

enum class Stamp { none, draft, copy };

// Labels across and down a sheet, and how many points they are apart.
struct LabelGrid {
  int columns = 1, rows = 1, across = 0, down = 0;

  std::size_t cells() const { return columns * rows; }
};

// One document. It refers to its record, which has to outlive it.
class DocValues {
public:
  virtual ~DocValues() = default;

  int type = 0; // DocType
  str255 title; // of the print job
  FormWanted form;
  int rowCount = 0;
  Stamp stamp = Stamp::none;
  bool withoutCopies = false; // its first form is printed once, however many copies that asks for
  DocumentRecipient recipient;
  // A document that is a sheet of labels has no values of its own. Cells without a label stay empty.
  LabelGrid grid;
  std::vector<const DocValues *> labels;

  // A field of the rows, for one of them. Whether a code is one can be asked with any index.
  virtual DocValue row(int /*code*/, int /*index*/) const { return DocValue::unknown(); }
  virtual DocValue total(const DocField &) const { return DocValue::unknown(); } // printed on the last page only
  virtual DocValue head(const DocField &) const { return DocValue::unknown(); }  // on every page

protected:
  void entitle(int languageText, const DocValue &what = {});
};

// A row by its index; beyond the rows an empty one.
template <class Rows> const auto &RowOrEmpty(const Rows &rows, int index) {
  static const typename Rows::value_type empty{};
  return index >= 0 && index < std::ssize(rows) ? rows[index] : empty;
}

// That of a numbered record, with the number in its title.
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

// A line of the document's rows on paper. A text that is too long for its column goes on in the lines below, which show
// nothing else.
struct DocLine {
  int row, part = 0;
};
std::vector<DocLine> OneLineEach(int rows);

// Where on its way through the printer a document is.
struct DocPage {
  int number = 1, count = 1; // within the copy
  std::span<const DocLine> lines;
  std::string_view copyText;
};

// What a field shows on a page: a text for each of its lines when it is a field of the rows. Documents also answer
// with the fields that all of them have, such as the company's name and the page number.
DocValue DocFieldValue(const DocValues &document, int code, std::string_view parameter, const DocPage &page);
bool IsCommonField(int code);
