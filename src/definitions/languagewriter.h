// Writes the language file (docs/language-file.md).
#pragma once

#include "definitions/language.h"

// Returns the content of the language file. If it cannot be written, returns an empty text, and `problem` says why.
//
// `windowsInStretches`, for some machines: no description of a window crosses a multiple of 64 KB.
std::string WriteLanguageFile(const Language &language, std::string &problem, bool windowsInStretches = false);
