// Text files refer to records by their main key, since the id of a record is a different one in every database.
#pragma once

#include "definitions/descriptions.h"
#include "definitions/recid.h"

str255 MainKeyText(Register number, const void *record);
std::string NameOfRecord(Register number, const void *record); // such as "Customers ADA"
str255 RecordReference(Register number, Recid id);             // empty if the record does not exist
Recid FindReference(Register number, std::string_view reference);
