// Reads language/lists/: the modules, what users choose from lists (registers, settings, reports, documents, exports,
// imports, maintenances), the menus, and the value lists that these give.
#pragma once

#include "definitions/build/languagebuilder.h"

#include <filesystem>

// Registers and blocks have to be constants of the language already.
void ReadLists(const std::filesystem::path &language, LanguageBuilder &builder, Faults &faults);
