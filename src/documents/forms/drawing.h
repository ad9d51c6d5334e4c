// A form is a list of texts, lines, frames, fields and pictures, placed in points from the top left of the page. The
// first element of the list is drawn last, on top of all others.
#pragma once

#include "documents/values/values.h"
#include "registers/DocVc.h"

#include <map>
#include <memory>

namespace FormElement {
enum Kind : std::int16_t { text = 1, line, frame, field, picture };
}

FormBox BoxOf(const DocVc::Row &element);
m4val PenWidthOf(const DocVc::Row &element); // in points; 1 if the form has no valid width (0 to 10)

// Reads a style. If it does not exist, returns the first style, or a plain font of 12 points if there are no styles.
StyleVc LoadDocStyle(std::string_view name);

// Whether a field in the rows continues in further lines if its value is too long for the column. Texts and codes do,
// dates and numbers do not.
bool GoesOnBelow(int code);

// Draws a picture in the form designer, or nothing if the file cannot be read.
void FormDrawPicture(std::string_view file, const FormBox &box, bool stretch);

// Draws the pages of a document on a form. The output must already be open (RepDocOpen). The constructor reads the
// pictures, and shows a message for each that it cannot read.
class FormDrawing {
public:
  explicit FormDrawing(const DocVc &form);

  // Returns the lines to be printed for the rows of the document. A row with a long text takes several lines.
  std::vector<DocLine> linesOf(const DocValues &document) const;
  int linesOnPaper(const DocValues &document) const; // how many lines fit on a page
  void draw(const DocValues &document, const DocPage &page) const;

private:
  struct Element {
    const DocVc::Row &row;
    FormBox box;
    const StyleVc *style = nullptr;                 // only for texts and fields
    std::shared_ptr<const OwnedHandle> bitmap = {}; // only for pictures
    // For fields only:
    int code = 0;
    std::string_view parameter;
  };
  static void DrawField(const Element &field, const DocValues &document, const DocPage &page, const FormBox &box);
  static void DrawLabels(const Element &field, const DocValues &sheet, const DocPage &page);
  void drawLongTexts(const Element &field, const DocValues &document, const DocPage &page) const;
  bool mayBeLong(const Element &field, const DocValues &document) const;
  std::vector<std::string> partsOf(const Element &field, const DocValues &document, int row) const;
  double roomOf(const Element &field, const DocValues &document, int row) const;

  std::vector<Element> elements_; // in the order in which they are drawn
  std::map<std::string, StyleVc> styles_;
};
