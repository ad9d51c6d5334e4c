// Fields that store a number and show a name from a value list. Either the field itself names the list, or it is found
// here by the rest of the record: an access right, for example, has a list of reports or of registers.
#pragma once

#include "database/records/rules.h"
#include "definitions/valuelists.h"
#include "windows/window/window.h"

str255 NamedValue(Window window, FieldRef field);
void SetNamedValue(Window window, FieldRef field, std::string_view name);
bool HasNamedValue(Window window, FieldRef field,
                   std::string_view name); // false: the field has a value list without that name
// The values that the user can choose for this field.
std::vector<ValueText> ValuesFor(Window window, int field);
