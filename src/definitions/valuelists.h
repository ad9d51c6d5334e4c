// Value lists: fields that store a number and show a text.
#pragma once

#include "definitions/language.h"

constexpr int RegisterNames = -1, ModuleNames = -2; // the lists of registers and modules serve as value lists

const ValueList *FindValueList(int list);

struct ValueText {
  std::int16_t code = 0;
  int index = 0; // in the list; 0 also if the list does not have the value
  str255 text;
};
ValueText ValueListText(int list, int code);              // if the list lacks the code, the text is its digits
ValueText ValueListCode(int list, std::string_view text); // if the list lacks the text, it is read as a number
ValueText ValueListAt(int list, int index);               // an empty text if there is no such index
