// The language of the small edition, made from that of the full one. The program runs as the small edition when its
// language has no job list. It then has no menu of modules and no icons in its lower bar. Instead, the window of
// modules is always open. It has five icons for the modules, and below them one icon for each register of the chosen
// module.
#pragma once

#include "definitions/language.h"

Language SmallEdition(Language language);
