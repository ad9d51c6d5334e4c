#include "windows/frame/access.h"
#include "registers/InvSourceVc.h"
#include "registers/PaidWageVc.h"

#include "classes/maintenances.h"
#include "classes/system.h"
#include "core/needs.h"
#include "database/network/needs.h"
#include "database/records/derived.h"
#include "database/records/session.h"
#include "definitions/language.h"
#include "output/runs.h"
#include "values/AccessKind.h"

#include <algorithm>

namespace {

// The last row that is about it counts.
bool Allow(std::span<const AccessVc::Row> rights, int kind, int id) {
  int level = 1;
  for (const AccessVc::Row &right : rights)
    if (right.Kind == EveryKind || (right.Kind == kind && right.Id == id)) level = right.Level;
  return level != 0 && level != 5;
}
bool MayUse(int kind, int id) { return Allow(CurrentSession().rights, kind, id); }

} // namespace

bool MayUseWindowClass(int windowClass) { return IsSmallEdition() || MayUse(AccessKind::window, windowClass); }
bool MayUseSettingsWindow(int windowClass) { return MayUse(AccessKind::settings, windowClass); }
bool MayRunReport(int number) { return MayUse(AccessKind::reportOrExport, number); }
bool MayRunDocument(int number) { return MayUse(AccessKind::documentOrMaintenance, number); }
bool MayRunImport(int number) { return MayUse(AccessKind::fileImport, number); }

// ---- records and settings, in windows and for clients alike ----------------------------------------------------------------------------------

// The way to a record leads through the register's list in the menu, then through the window of the record.
bool MayOpenRecordsOf(Register number) {
  if (CurrentSession().rights.empty()) return true;
  bool hasWindow = false;
  for (const NamedEntry &entry : TheLanguage().registers)
    if (const WindowDesc &list = GetWindowDef(entry.number); list.record == number) {
      if (MayUseWindowClass(list.windowClass) && MayUseWindowClass(list.detailClass)) return true;
      hasWindow = true;
    }
  return !hasWindow && std::ranges::none_of(TheLanguage().windows, [&](const WindowDesc &window) {
    return window.type == wtRecord && window.record == number && !MayUseWindowClass(window.windowClass);
  });
}

static bool IsMadeByRules(Register number) {
  return IsDerivedRegister(number) || number == InvSourceVc::number || number == PaidWageVc::number;
}

// Not what the rules derive, or he could change the books without any right to them.
bool MayChangeRegister(Register number) {
  return CurrentSession().rights.empty() || (!IsMadeByRules(number) && MayOpenRecordsOf(number));
}
bool MayImportRecordsOf(Register number) { return IsMadeByRules(number) || MayOpenRecordsOf(number); }

bool MayChangeSettings(BlockNumber number) {
  return std::ranges::none_of(TheLanguage().windows, [&](const WindowDesc &window) {
    return window.block == number && !MayUseSettingsWindow(window.windowClass);
  });
}

bool MayRunBatchJob(int job) {
  constexpr int windows[] = {JobPayProposalClass, JobOrderStockClass, JobBuildStockClass, JobProjBudgetClass,
                             JobReceiptPriceClass};
  return MayUseWindowClass(windows[job - BatchJob::paymentProposal]);
}

bool MayGiveRights(std::span<const AccessVc::Row> rights) {
  return std::ranges::all_of(CurrentSession().rights, [&](const AccessVc::Row &own) {
    return MayUse(own.Kind, own.Id) || !Allow(rights, own.Kind, own.Id);
  });
}

bool MayRunAnyImport() { return std::ranges::any_of(TheLanguage().imports, MayRunImport, &JobEntry::number); }

bool MayEndSessions() { return MayUseWindowClass(SessionPickClass) && MayUseSettingsWindow(SessionPickClass); }
