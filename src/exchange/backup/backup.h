// The backup of a whole company, and what it holds.
#pragma once

#include "definitions/descriptions.h"
#include "registers/RcVc.h"

#include <filesystem>
#include <functional>
#include <string>

using OnBlock = std::function<void(BlockNumber)>;
using OnRegister = std::function<void(Register)>;

// Everything that a backup holds, in its order: settings before what is entered with them, documents after what they
// refer to. What documents make, such as balances and statistics, comes back with them.
void ForEachOfBackup(const OnBlock &block, const OnRegister &records);
bool IsInBackup(Register number);
bool ComesWithBackup(Register number); // also what deleted documents have moved, and serial numbers
// Blocks and registers by the names that scripts know them by.
void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records);

void ExportBackup(RcVc &);
void ExportDamaged(RcVc &); // what can still be read of the file
// Called when the file turns out to be damaged and nobody can be asked for a file to export to. The program then goes on
// as after Esc. Without it the user is asked.
inline std::function<void()> insteadOfRawExport;
std::string RawExportAdvice(const std::filesystem::path &company); // how to do it by hand
