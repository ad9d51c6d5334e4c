// Makes the language file of the small edition from the full one. It has no window "Job list": by this the program
// knows that it is the small edition. It then shows neither the menu of modules nor icons in its lower bar. Instead,
// the window of modules is always open. It has five icons for the modules, and below them one icon for each register of
// the chosen module.
#pragma once

#include "definitions/language.h"

Language SmallEdition(Language language);
