// Called after the user has typed a field. If it is a code that some windows check here, such as a contact's customer,
// beeps when no record has this code. Values that follow from the code are filled in by the rules of the register.
#pragma once

#include "database/records/fieldref.h"
#include "windows/window/window.h"

void LookUpTypedCode(Window window, FieldRef typed);
