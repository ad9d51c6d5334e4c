// Fields that store a number, but show a name from a value list. Which value list it is can depend on other fields: in
// an access right, for example, its kind decides whether the names are those of reports or of registers.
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
