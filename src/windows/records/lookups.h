// Beeps when the user types a code that no record has, such as an unknown customer in the window "Contact". lookups.cpp
// lists the fields that are checked.
#pragma once

#include "database/records/fieldref.h"
#include "windows/window/window.h"

void LookUpTypedCode(Window window, FieldRef typed);
