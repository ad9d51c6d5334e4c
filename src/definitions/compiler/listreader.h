// Reads language/lists/: the modules, what users choose from lists (registers, settings, reports, documents, exports,
// imports, maintenances), the menus, and the value lists that these give.
#pragma once

#include "definitions/compiler/languagebuilder.h"
#include "definitions/compiler/textreader.h"
#include "definitions/compiler/windowsource.h"

#include <filesystem>
#include <span>

// Registers and blocks have to be constants of the language already. What opens a window has to name one of these.
// What the lists have for the code.
struct ListNames {
  std::vector<TextGroup> groups;   // the names of documents and of the fields of forms
  std::vector<std::string> backup; // settings and registers, in the order in which a backup has them
};
ListNames ReadLists(const std::filesystem::path &language, LanguageBuilder &builder,
                    std::span<const WindowSource> windows, Faults &faults);
