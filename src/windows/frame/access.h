// What the user may open and run: the rows of his access group, which the login puts into his session. What a test
// refuses is not offered to him.
#pragma once

#include "registers/AccessVc.h"

#include <span>

// A row of this kind is about everything. The login makes it for a user whose access group is missing.
constexpr std::int16_t EveryKind = -1;

bool MayUseWindowClass(int windowClass); // registers; always in the small edition
bool MayUseSettingsWindow(int windowClass);
bool MayOpenRecordsOf(Register number); // however he comes to them. MayChangeRegister: database/network/needs.h
// By their numbers in the lists.
bool MayRunReport(int number);   // and exports
bool MayRunDocument(int number); // and maintenances
bool MayRunImport(int number);
// By a text file, which also brings what the program keeps by itself.
bool MayImportRecordsOf(Register number);

// Whether somebody with these rights may do nothing that the user may not do himself.
bool MayGiveRights(std::span<const AccessVc::Row> rights);
