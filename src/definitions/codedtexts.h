// Texts that are put into words only where they are shown: between their characters stand numbers of language texts
// and values, so that a message made on the server appears in the language and the number format of the client.
#pragma once

#include "definitions/fieldtypes.h"

// The value as an item to append to a text.
str255 PackFieldValue(const void *value, FieldType type);
// The text in words. foreign: it comes from a machine with the other byte order.
str255 ExpandCodedText(std::string_view coded, bool foreign = false);
