// Prints any document that has a form. Chooses a form and a printer for each copy. If the rows of the document need
// several pages, the form is drawn once for each page.
#pragma once

#include "documents/values/values.h"

// Returns true if all copies were sent to the printer. Returns false if a form is missing (after a message), or if the
// user has stopped printing. A job that prints many documents then ends.
bool DocPrintJob(const DocValues &document);
