// Exports a whole company into a text file, from which it can be restored.
#pragma once

#include "definitions/descriptions.h"
#include "registers/RcVc.h"

#include <filesystem>
#include <functional>
#include <string>

using OnBlock = std::function<void(BlockNumber)>;
using OnRegister = std::function<void(Register)>;

// Goes through everything that a backup contains, in an order in which it can be restored: settings first, and each
// document after the records that it refers to. Balances and statistics are left out, as the import computes them from
// the documents.
void ForEachOfBackup(const OnBlock &block, const OnRegister &records);
bool IsInBackup(Register number);
bool ComesWithBackup(Register number); // like IsInBackup, but true also for ItemStatusVc and SerialStatusVc
// Calls `block` or `records` for each name in `names`, such as "CustVc PayModesBlock".
void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records);

void ExportBackup(RcVc &);
void ExportDamaged(RcVc &); // writes what can still be read of a damaged database
// Called instead of the export when the program finds a damaged database. A server without a display sets this
// function, as nobody could choose a file there. If it is not set, the user chooses a file, and the program exports
// what can still be read.
inline std::function<void()> insteadOfRawExport;
// Returns a text for the user: the shell commands that save what is left of a damaged database.
std::string RawExportAdvice(const std::filesystem::path &company);
