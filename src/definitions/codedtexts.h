// A coded text is a message with ids of translatable texts. A client expands them in its own language.
#pragma once

#include "definitions/fieldtypes.h"

// Packs a value, such as a date, so that it can be appended to a message. ExpandCodedText writes it out when the
// message is shown.
str255 PackFieldValue(const void *value, FieldType type);
// Turns a coded message into the text that the user reads: puts in the language texts and the values, such as dates,
// for which it has codes. `foreign`: the message comes from a machine with the other byte order.
str255 ExpandCodedText(std::string_view coded, bool foreign = false);
