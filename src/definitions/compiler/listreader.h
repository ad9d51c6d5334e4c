// Reads language/lists/: the modules, what users choose from lists (registers, settings, reports, documents, exports,
// imports, maintenances), the menus, and the value lists that are made from all these.
#pragma once

#include "definitions/compiler/languagebuilder.h"
#include "definitions/compiler/textreader.h"
#include "definitions/compiler/windowsource.h"

#include <filesystem>
#include <span>

// Names from the lists, for the generated C++ headers.
struct ListNames {
  std::vector<TextGroup> groups;   // the names of documents and of the fields of forms
  std::vector<std::string> backup; // settings and registers, in the order in which a backup has them
};
// The builder must already have the constants of registers and blocks. An entry that opens a window which is not in
// `windows` is reported as a mistake.
ListNames ReadLists(const std::filesystem::path &language, LanguageBuilder &builder,
                    std::span<const WindowSource> windows, Faults &faults);
