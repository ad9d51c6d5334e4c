// Exports a whole company into a text file, from which it can be restored.
#pragma once

#include "definitions/descriptions.h"
#include "registers/RcVc.h"

#include <filesystem>
#include <functional>
#include <string>

using OnBlock = std::function<void(BlockNumber)>;
using OnRegister = std::function<void(Register)>;

// Goes through everything that a backup contains, in the order in which it can be restored.
void ForEachOfBackup(const OnBlock &block, const OnRegister &records);
// False for temporary records, and for those that the import computes from the documents, such as the balances.
bool IsInBackup(Register number);
// Like IsInBackup(), but also true for the stock of items and for serial numbers. The import computes these from the
// documents, if it can. If documents were deleted, it needs them from the backup.
bool ComesWithBackup(Register number);
// Calls `block` for the settings and `records` for the registers in `names`, such as "CustVc PayModesBlock".
void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records);

void ExportBackup(RcVc &);
void ExportDamaged(RcVc &); // exports what can still be read of a damaged database
// If set, this function is called when damage is found, instead of ExportDamaged(). Programs without a display set it,
// as nobody can choose a file there.
inline std::function<void()> insteadOfRawExport;
// Returns a text for the user: the shell commands that save what is left of a damaged database.
std::string RawExportAdvice(const std::filesystem::path &company);
