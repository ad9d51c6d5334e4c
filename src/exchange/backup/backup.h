// The backup of a whole company, and what it holds.
#pragma once

#include "definitions/descriptions.h"
#include "registers/RcVc.h"

#include <filesystem>
#include <functional>
#include <string>

using OnBlock = std::function<void(BlockNumber)>;
using OnRegister = std::function<void(Register)>;

// Goes through everything that a backup holds, in its order: settings before what is entered with them, documents after
// what they refer to. Balances, statistics and the like are not in it: the import computes them from the documents.
void ForEachOfBackup(const OnBlock &block, const OnRegister &records);
bool IsInBackup(Register number);
bool ComesWithBackup(Register number); // true also for stock and serial numbers
// Settings blocks and registers by their names in scripts, such as CustVc.
void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records);

void ExportBackup(RcVc &);
void ExportDamaged(RcVc &); // writes what can still be read of a damaged database
// Called when the database turns out to be damaged, in programs that can ask nobody for a file to export to. The
// program then goes on as after Esc. If it is not set, the user is asked.
inline std::function<void()> insteadOfRawExport;
std::string RawExportAdvice(const std::filesystem::path &company); // the commands for an export by hand
