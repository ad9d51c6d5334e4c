// The program has a small edition with only five modules. Both editions are the same program, but with different
// language files: these describe the windows, menus and texts. This makes the language file of the small edition from
// the full one. The small edition has no window "Job list": this is how the program knows which edition it is.
#pragma once

#include "definitions/language.h"

Language SmallEdition(Language language);
