// Value lists: the choices of a field that stores a number and shows a text, such as 3 for "Credit note".
#pragma once

#include "definitions/language.h"

// Numbers of two special lists: one names all registers, the other all modules. FindValueList does not find them.
constexpr int RegisterNames = -1, ModuleNames = -2;

const ValueList *FindValueList(int list);

struct ValueText {
  std::int16_t code = 0;
  int index = 0; // position in the list, from 0; also 0 if the list does not have the value
  str255 text;
};
ValueText ValueListText(int list, int code); // if the list lacks the code, the text is its digits
// Returns the code for a text, such as 3 for "Credit note". A text that is not in the list is read as a number: "3"
// also gives 3.
ValueText ValueListCode(int list, std::string_view text);
ValueText ValueListAt(int list, int index); // an empty text if there is no such index
