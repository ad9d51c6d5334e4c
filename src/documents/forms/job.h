// The one road by which a document reaches paper: for each copy a form and a printer are chosen, and the form is drawn
// once for every page that the rows need.
#pragma once

#include "documents/values/values.h"

// True when all of it was handed to the printer. False when a form is missing, which the user is told, or when he broke
// off; then the batch that it belongs to (output/documents.h) prints nothing more.
bool DocPrintJob(const DocValues &document);
