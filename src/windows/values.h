// How the value of a field or cell is drawn.
#pragma once

#include "windows/fieldref.h"
#include "windows/window.h"

struct ShownValue {
  const void *value = nullptr; // in the record; null draws an empty box
  FieldType type = ftText;
  int length = 0;
  bool right = false; // aligned
  int number = 0;     // of the place; the one that is being edited is left to its editor
};
// A text that is wider than the box is cut, with an arrow where it goes on.
void DrawFieldValue(Window window, const Rect &box, const ShownValue &value);
void DrawTextInBox(const Rect &box, std::string_view text, bool right);

void DrawFields(Window window);      // the values of all fields on shown pages
void DrawFieldFrames(Window window); // the sunken frames around them
