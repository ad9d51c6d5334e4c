// How the values of fields and cells are drawn.
#pragma once

#include "windows/window/windowrecord.h"

// Draws the value of a field or cell. Draws nothing while the text editor covers it, and an empty box for a cell whose
// row does not exist yet.
void DrawPlace(Window window, const InputPlace &place, bool selected = false);
constexpr int textMargin = 3; // between the edge of a box and its text
// The text of a value, as it is shown and typed. Unit costs (ftDec5) can have five decimals. If two are enough, they
// are shown with two, so that most costs in a column are aligned.
str255 ShownValue(const void *value, FieldType type, int length);
// How DrawTextInBox draws a text.
struct BoxStyle {
  bool right = false;      // the text is aligned right
  bool selected = false;   // white text on the colour of selected rows
  bool calculated = false; // read-only: drawn on grey
};
// Fills the box and draws the text in it. If the text does not fit, an arrow shows that there is more.
void DrawTextInBox(const Rect &box, std::string_view text, BoxStyle style = {});

void DrawFields(Window window); // draws the values of all fields on the pages that are shown
void DrawFieldFrames(Window window);
