// Which form a document is printed on, and where. Each kind of document has settings that list forms and printers by
// language, number series and copy; of several entries that fit, the last one counts.
#pragma once

#include "documents/values/values.h"

#include <optional>

struct FormChoice {
  Str<20> form;
  Str<20> port; // empty for the printer, else as RepDocOpen takes it
  Str<20> user; // at whose workstation a server prints
};

// The first copy is always printed: on the first entry when none fits, and without a form name when there is none. Further
// copies only when an entry asks for them.
std::optional<FormChoice> DocChooseForm(const FormWanted &wanted, int copy);

Str<20> AsCode(std::string_view name); // forms name each other, and their styles, as people have typed them
