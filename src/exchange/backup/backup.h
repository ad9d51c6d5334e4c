// The backup of a whole company, and what it holds.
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
bool ComesWithBackup(Register number); // true also for stock and serial numbers
// Goes through the settings blocks and registers in `names`, which has their names in scripts, such as "CustVc ItemVc".
void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records);

void ExportBackup(RcVc &);
void ExportDamaged(RcVc &); // writes what can still be read of a damaged database
// Called when the database turns out to be damaged, if the program has no user who could choose a file for the export.
// The program then goes on as if a user had cancelled. If the function is not set, the user is asked.
inline std::function<void()> insteadOfRawExport;
std::string RawExportAdvice(const std::filesystem::path &company); // the commands for an export by hand
