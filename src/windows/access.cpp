/*
 * Decides from the rights of the current session what the user may open or run.
 */
#include "windows/access.h"

#include "core/needs.h"
#include "database/records/session.h"
#include "values/AccessKind.h"

// The last matching row wins, so order matters: a row for EveryKind with level 0, followed by one
// for window 12 with level 2, gives 2 for window 12 and 0 for the rest. Without a match the level
// is 1.
int AccessLevel(std::span<const AccessVc::Row> rights, int kind, int id) {
  int level = 1;
  for (const AccessVc::Row &right : rights)
    if (right.Kind == EveryKind || (right.Kind == kind && right.Id == id)) level = right.Level;
  return level;
}

namespace {

bool MayUse(int kind, int id) {
  const int level = AccessLevel(CurrentSession().rights, kind, id);
  // Only 0 and 5 refuse, so anything not listed is allowed.
  return level != 0 && level != 5;
}

} // namespace

bool MayUseWindowClass(int windowClass) { return IsSmallEdition() || MayUse(AccessKind::window, windowClass); }
bool MayUseSettingsWindow(int windowClass) { return MayUse(AccessKind::settings, windowClass); }
bool MayRunReport(int number) { return MayUse(AccessKind::reportOrExport, number); }
bool MayRunDocument(int number) { return MayUse(AccessKind::documentOrMaintenance, number); }
bool MayRunImport(int number) { return MayUse(AccessKind::fileImport, number); }
