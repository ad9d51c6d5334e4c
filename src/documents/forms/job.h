// Every document that has a form is printed by DocPrintJob. It chooses a form and a printer for each copy, and draws
// the form once for every page that the rows need.
#pragma once

#include "documents/values/values.h"

// Returns true if all copies were passed on to the printer. Returns false if a form is missing (after a message), or if
// the user has stopped the printing. Then the batch to which the document belongs (output/documents.h) prints nothing
// more.
bool DocPrintJob(const DocValues &document);
