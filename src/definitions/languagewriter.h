// Writes the file that languagefile.h reads.
#pragma once

#include "definitions/language.h"

// The bytes of the language file. Positions, sizes and numbers are taken as they stand in the descriptions. What the
// format cannot hold, such as a name that is too long or a text number used twice, is told in problems, a line for
// each, and the file is empty then.
std::string WriteLanguageFile(const Language &language, std::vector<std::string> &problems);
