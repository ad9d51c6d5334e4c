// Imports of text files: backups, exports of other companies and programs, files of banks.
//
// Each import is a row in a table and has a number, like reports and exports (output/runs.h). Its body reads
// importFile:
//
//   void ImportPrices(RcVc &) {
//     while (importFile.nextRecord()) StorePrice(importFile.field(), importFile.field());
//   }
//
// All that an import stores is committed together or not at all. While it runs, `textImportRuns` is set, so that the
// business rules can treat imported records in another way than typed ones. Windows start an import with
// ImportTextFileDialog (windows/needs.h).
#pragma once

#include "exchange/text/reader.h"
#include "output/runs.h"

#include <filesystem>

extern ImportReader importFile; // the file that is being imported
extern RunTable imports;

// Runs the import with the number currentRun.rn, if the user has the right to it. Returns false if the file cannot be
// read. `name` is the original name of a file that a client has sent.
bool ImportTextFile(const std::filesystem::path &file, std::string_view name = {});

// The messages of an import, each with its number and details. The most serious one is the last.
using ImportMessages = std::vector<std::pair<int, std::string>>;
ImportMessages SaidBy(const std::function<void()> &import); // runs the import, and returns its messages
void ShowTogether(const ImportMessages &said);              // shows all messages as one, the most serious first

constexpr int sieImport = 2;

// Shows the name of the record that was just imported. Also ends the import if the user has pressed Esc.
void ShowImported(std::string_view text);
