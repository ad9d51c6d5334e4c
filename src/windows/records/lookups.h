// Codes that are typed where a window has no rules of its own for them. A beep says that one does not exist; what follows
// from it is a rule of the register.
#pragma once

#include "database/records/fieldref.h"
#include "windows/window/window.h"

void LookUpTypedCode(Window window, FieldRef typed);
