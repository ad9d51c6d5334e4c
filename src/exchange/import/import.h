// Imports of text files: backups, what other companies and programs export, files of banks.
//
// An import is a row of a table by its number, like reports and exports (output/runs.h). Its body reads importFile:
//
//   void ImportPrices(RcVc &) {
//     while (importFile.nextRecord()) StorePrice(importFile.field(), importFile.field());
//   }
//
// All that it stores is kept together, or nothing of it. Rules know of it by database/records/imports.h. Windows start
// one with ImportTextFileDialog (windows/needs.h).
#pragma once

#include "exchange/text/reader.h"
#include "output/runs.h"

#include <filesystem>

extern ImportReader importFile; // the one that is being imported
extern RunTable imports;

// Runs the import whose number stands in currentRun, if the user may. False: the file cannot be read.
// A file that a client has sent has the name that it had there.
bool ImportTextFile(const std::filesystem::path &file, std::string_view name = {});

// What an import has to say to the one who waits for it: what he should know, how many records there were, and what was
// left out, with the gravest at the end. It is shown as one message, which begins with that.
using ImportMessages = std::vector<std::pair<int, std::string>>;
ImportMessages SaidBy(const std::function<void()> &import);
void ShowTogether(const ImportMessages &said);

constexpr int sieImport = 2;

// Shows what has just been read, and ends the import when the user breaks it off.
void ShowImported(std::string_view text);
