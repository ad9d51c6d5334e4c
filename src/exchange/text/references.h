// Records that others know by their id: it is another one in every database, so text files name them by their main key.
#pragma once

#include "definitions/descriptions.h"
#include "definitions/recid.h"

str255 MainKeyText(Register number, const void *record);
std::string NameOfRecord(Register number, const void *record); // Customers ADA
str255 RecordReference(Register number, Recid id); // empty for a record that is gone
Recid FindReference(Register number, std::string_view reference);
