// The words of the script language.
//
// Only the build tool and tests use this. The program reads the words from the language file.
#pragma once

#include "definitions/symbols.h"

// Returns the symbol table with the keywords, operators, built-ins and constants of the script language. The constants
// of registers, windows and modules are added when their descriptions are read.
SymbolTable VocabularyTable();
