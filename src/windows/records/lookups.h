// Beeps when the user types a code that no record has, such as an unknown customer in the window "Contact". lookups.cpp
// lists the fields that are checked. It fills in no other fields: the register's business rules do that.
#pragma once

#include "database/records/fieldref.h"
#include "windows/window/window.h"

void LookUpTypedCode(Window window, FieldRef typed);
