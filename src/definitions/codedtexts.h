// Coded texts: messages that contain values, and numbers of language texts, instead of words. The program that shows
// such a text puts it into words. So a message made on the server appears in the client's language and number format.
#pragma once

#include "definitions/fieldtypes.h"

// Codes a value, to be appended to a coded text.
str255 PackFieldValue(const void *value, FieldType type);
// Puts a coded text into words. `foreign`: the text comes from a machine with the other byte order.
str255 ExpandCodedText(std::string_view coded, bool foreign = false);
