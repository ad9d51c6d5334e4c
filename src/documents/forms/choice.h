// Chooses the form and the printer for a document. The settings of each kind of document list forms and printers for
// languages, number series and copies. If several entries fit, the last one is used.
#pragma once

#include "documents/values/values.h"

#include <optional>

struct FormChoice {
  Str<20> form;
  Str<20> port; // such as "LPT1", or "S" for a window; empty: the user's printer
  Str<20> user; // if set, a server prints the document at the workstation of this user
};

// Returns the form and the printer for a copy, counted from 1, or nothing if this copy is not printed.
std::optional<FormChoice> DocChooseForm(const FormWanted &wanted, int copy);

Str<20> AsCode(std::string_view name); // converts a typed name of a form or style to its code
