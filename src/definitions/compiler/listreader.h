// Reads the menus of the program, and the lists from which users choose, such as the list of all reports.
#pragma once

#include "definitions/compiler/languagebuilder.h"
#include "definitions/compiler/textreader.h"
#include "definitions/compiler/windowsource.h"

#include <filesystem>
#include <span>

// Names that ReadLists finds in the files of language/lists/. They are written into generated C++ headers.
struct ListNames {
  std::vector<TextGroup> groups;   // the names of documents and of the fields of forms
  std::vector<std::string> backup; // the settings and registers that a backup contains, in its order
};
// Reads the files of language/lists/ into `builder`. It must already have the names of all registers and settings
// blocks, such as InvoiceVc, as these files use them. A window that is not in `windows` is reported as a mistake.
ListNames ReadLists(const std::filesystem::path &language, LanguageBuilder &builder,
                    std::span<const WindowSource> windows, Faults &faults);
