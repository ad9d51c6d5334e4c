// The language of the small edition, made from that of the full one. The program runs as the small edition when its
// language has no job list. It then has no menu of modules and no icons in its lower bar: the window of modules stays
// open in their place, with five icons for what the user works with, and below them one for each of its registers.
#pragma once

#include "definitions/language.h"

Language SmallEdition(Language language);
