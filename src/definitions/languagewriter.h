// Writes the language file (docs/language-file.md).
#pragma once

#include "definitions/language.h"

// Returns the bytes of the language file. Returns nothing and sets `problem` if something is too long for the format,
// or if the descriptions contradict each other. Offsets, sizes and numbers are written as the descriptions have them.
// windowsInStretches: no window description crosses a multiple of 64 KB, as some machines need it.
std::string WriteLanguageFile(const Language &language, std::string &problem, bool windowsInStretches = false);
