// The words of the definition and script language.
//
// Only the build tool and tests use this; the program knows the words from the language file.
#pragma once

#include "definitions/symbols.h"

// The table that compiler and interpreter work with, holding these words. The constants of registers, windows and
// modules come with their descriptions.
SymbolTable VocabularyTable();
