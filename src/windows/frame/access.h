// Tells what the user may open and run. The login copies the rows of his access group into the session. Menus, lists
// and icons leave out what these functions refuse.
#pragma once

#include "registers/AccessVc.h"

#include <span>

// A row with this `Kind` applies to every window and job. The login makes one for a user whose access group is missing.
constexpr std::int16_t EveryKind = -1;

bool MayUseWindowClass(int windowClass); // for lists and records, not for settings; always true in the small edition
bool MayUseSettingsWindow(int windowClass);
bool MayOpenRecordsOf(Register number); // from a list, a field, a report or a menu
// `number`: the number of the report, document or import in language/lists/.
bool MayRunReport(int number);   // reports and exports
bool MayRunDocument(int number); // documents and maintenances
bool MayRunImport(int number);
// Whether the user may import records of the register. Always true for registers that only rules write, as they come
// with the records from which the rules made them.
bool MayImportRecordsOf(Register number);

// True if `rights` allow nothing that the current user may not do: users cannot give away rights that they lack.
bool MayGiveRights(std::span<const AccessVc::Row> rights);
