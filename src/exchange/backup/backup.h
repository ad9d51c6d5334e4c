// The backup of a whole company, and what it holds.
#pragma once

#include "definitions/descriptions.h"
#include "registers/RcVc.h"

#include <functional>

using OnBlock = std::function<void(BlockNumber)>;
using OnRegister = std::function<void(Register)>;

// Everything that a backup holds, in its order: settings before what is entered with them, documents after what they
// refer to. What documents make, such as balances and statistics, comes back with them.
void ForEachOfBackup(const OnBlock &block, const OnRegister &records);
bool IsInBackup(Register number);
bool ComesWithBackup(Register number); // also stock, once old documents have been deleted
// Blocks and registers by the names that scripts know them by.
void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records);

void ExportBackup(RcVc &);
void ExportDamaged(RcVc &); // what can still be read of the file
// Said when a damaged file has been opened where nobody can be asked for a file to export to. Empty: somebody can.
inline std::string rawExportAdvice;
