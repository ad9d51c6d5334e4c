// The words of the definition and script language.
//
// Only the build tool and tests use this; the program knows the words from the language file.
#pragma once

#include "definitions/symbols.h"

// The table that compiler and interpreter work with, holding these words and no constants yet.
SymbolTable VocabularyTable();
