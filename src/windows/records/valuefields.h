// Fields that hold a number and show a name: of a value list that is known by the field itself, or here by what else the
// window shows, such as the reports or registers that an access right is about.
#pragma once

#include "database/records/rules.h"
#include "definitions/valuelists.h"
#include "windows/window/window.h"

str255 NamedValue(Window window, FieldRef field);
void SetNamedValue(Window window, FieldRef field, std::string_view name);
bool HasNamedValue(Window window, FieldRef field,
                   std::string_view name); // false: the field has names, but not that one
// What can be chosen for a field of that window.
std::vector<ValueText> ValuesFor(Window window, int field);
