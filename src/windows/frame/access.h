// Tells what the user may open and run. The login copies the rows of his access group into the session. Menus, lists
// and icons leave out what these functions refuse.
#pragma once

#include "registers/AccessVc.h"

#include <span>

// A row of an access group with this `Kind` applies to every window and job. If the user's access group does not exist,
// the login gives him a single row of this kind, which forbids everything.
constexpr std::int16_t EveryKind = -1;

bool MayUseWindowClass(int windowClass); // for windows with lists and records; always true in the small edition
bool MayUseSettingsWindow(int windowClass);
bool MayOpenRecordsOf(Register number); // from a list, a field, a report or a menu
// `number`: the number of the report, document or import in language/lists/.
bool MayRunReport(int number);   // for reports and exports
bool MayRunDocument(int number); // for printing documents, and for jobs that change many records
bool MayRunImport(int number);
bool MayImportRecordsOf(Register number);

// True if the current user has all of these rights himself: users cannot give away rights that they lack.
bool MayGiveRights(std::span<const AccessVc::Row> rights);
