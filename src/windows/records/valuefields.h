// Fields that store a number, but show a name from a value list. Another field can decide which list it is: the field
// "Id" of an access right shows names of reports or names of windows, depending on the field "Kind".
#pragma once

#include "database/records/rules.h"
#include "definitions/valuelists.h"
#include "windows/window/window.h"

str255 NamedValue(Window window, FieldRef field);
void SetNamedValue(Window window, FieldRef field, std::string_view name);
bool HasNamedValue(Window window, FieldRef field,
                   std::string_view name); // false: the field's value list does not have this name
// The values that the user can choose for this field.
std::vector<ValueText> ValuesFor(Window window, int field);
