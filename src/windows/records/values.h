// How the values of fields and cells are drawn.
#pragma once

#include "windows/window/windowrecord.h"

// The value that lies there; nothing when its row is not there yet. A place that is being edited is left to its editor.
void DrawPlace(Window window, const InputPlace &place, bool selected = false);
constexpr int textMargin = 3; // between the edge of a box and its text
// As it is shown and typed. Costs of one unit have two to five decimals, so that most of them stand in line.
str255 ShownValue(const void *value, FieldType type, int length);
// In a white or grey box. What is too long for it is cut, with an arrow where it goes on.
struct BoxStyle {
  bool right = false;      // aligned
  bool selected = false;   // white on the ground of selected rows
  bool calculated = false; // nobody types there: it has the grey of the window
};
void DrawTextInBox(const Rect &box, std::string_view text, BoxStyle style = {});

void DrawFields(Window window);      // the values of all fields on shown pages
void DrawFieldFrames(Window window); // the edges of their boxes
