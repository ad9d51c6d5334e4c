// Checks a typed code in windows without rules of their own for it: beeps if no record has the code. What the code
// changes in the record is up to the rules of the register.
#pragma once

#include "database/records/fieldref.h"
#include "windows/window/window.h"

void LookUpTypedCode(Window window, FieldRef typed);
