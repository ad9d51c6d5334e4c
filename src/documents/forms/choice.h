// Which form a document is printed on, and where. Each kind of document has settings that list forms and printers by
// language, number series and copy; of several entries that fit, the last one counts.
#pragma once

#include "documents/values/values.h"

#include <optional>

struct FormChoice {
  Str<20> form;
  Str<20> port; // destination for RepDocOpen; empty: the printer
  Str<20> user; // the user at whose workstation a server prints
};

// Chooses the form and the printer for a copy. Returns nothing if this copy is not to be printed. The first copy is
// always printed: if no entry of the settings fits, the first entry is used, and if there are no entries, the form
// `wanted.form`. Further copies are printed only if an entry has their number.
std::optional<FormChoice> DocChooseForm(const FormWanted &wanted, int copy);

Str<20> AsCode(std::string_view name); // the code of a form or style, from its name as a user has typed it
