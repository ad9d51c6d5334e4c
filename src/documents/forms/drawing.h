// A form is a list of texts, lines, frames, fields and pictures, placed in points from the top left of the page. The first
// of them ends on top.
#pragma once

#include "documents/values/values.h"
#include "registers/DocVc.h"

#include <map>
#include <memory>

namespace FormElement {
enum Kind : std::int16_t { text = 1, line, frame, field, picture };
}

FormBox BoxOf(const DocVc::Row &element);
m4val PenWidthOf(const DocVc::Row &element); // of a line or frame: 0 to 10 points, else 1

// The first style stands in for one that does not exist, and plain 12 points when there is none at all.
StyleVc LoadDocStyle(std::string_view name);

// A field of the rows that goes on in the lines below where it is too long for its column, unless the form cuts it.
bool GoesOnBelow(int code);

// In the designer. A file that cannot be read draws nothing.
void FormDrawPicture(std::string_view file, const FormBox &box, bool stretch);

// Draws the pages of one form, on the output that is open. It reads the pictures first, and tells which ones it cannot draw.
class FormDrawing {
public:
  explicit FormDrawing(const DocVc &form);

  // Those that the rows of the document take on the output that is open.
  std::vector<DocLine> linesOf(const DocValues &document) const;
  int linesOnPaper(const DocValues &document) const; // further ones would fall off it
  void draw(const DocValues &document, const DocPage &page) const;

private:
  struct Element {
    const DocVc::Row &row;
    FormBox box;
    const StyleVc *style = nullptr;                 // of texts and fields
    std::shared_ptr<const OwnedHandle> bitmap = {}; // of pictures
    // Of fields.
    int code = 0;
    std::string_view parameter;
  };
  static void DrawField(const Element &field, const DocValues &document, const DocPage &page, const FormBox &box);
  static void DrawLabels(const Element &field, const DocValues &sheet, const DocPage &page);
  void drawLongTexts(const Element &field, const DocValues &document, const DocPage &page) const;
  bool mayBeLong(const Element &field, const DocValues &document) const;
  std::vector<std::string> partsOf(const Element &field, const DocValues &document, int row) const;
  double roomOf(const Element &field, const DocValues &document, int row) const;

  std::vector<Element> elements_; // from the bottom up
  std::map<std::string, StyleVc> styles_;
};
