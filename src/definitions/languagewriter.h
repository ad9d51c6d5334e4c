// Writes the file that languagefile.h reads.
#pragma once

#include "definitions/language.h"

// The bytes of the language file, or none and a problem: something is too long for the format, or the descriptions
// contradict themselves. Positions, sizes and numbers are taken as they stand in them.
// windowsInStretches: no window description crosses a multiple of 64 KB, as some machines need it.
std::string WriteLanguageFile(const Language &language, std::string &problem, bool windowsInStretches = false);
