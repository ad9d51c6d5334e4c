#include "windows/frame/access.h"

#include "core/needs.h"
#include "database/network/needs.h"
#include "database/records/derived.h"
#include "database/records/session.h"
#include "definitions/language.h"
#include "messages/Common.h"
#include "output/needs.h"
#include "output/runs.h"
#include "registers/CostBudgetVc.h"
#include "registers/InvSourceVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"
#include "registers/PaidWageVc.h"
#include "registers/PriceVc.h"
#include "registers/ProdVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TimeBudgetVc.h"
#include "registers/UserVc.h"
#include "values/AccessKind.h"
#include "windows/frame/modules.h"

#include <algorithm>

namespace {

// Whether a user with these rights may use the window or job `id`. If several rows are about it, the last one decides.
// If there is none, he may use it.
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

// ---- records and settings, for windows and for the requests of clients ----------------------------------------------

// The user needs the right to the register's list, where he selects the record, and to the window that shows the
// record. Registers without a list only need the second right.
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

// Users with limited rights may not change registers that only business rules write, such as balances: they could
// change the books with that.
bool MayChangeRegister(Register number) {
  return CurrentSession().rights.empty() || (!IsMadeByRules(number) && MayOpenRecordsOf(number));
}
bool HasRightToRegister(Register number) {
  if (MayChangeRegister(number)) return true;
  const std::string name(NameInMenu(number));
  ShowErrorMessage(msg::NoRight, name.empty() ? name : ": " + name);
  return false;
}
// There is no right for records that users never type, such as the links from invoices to their orders: everybody may
// import them.
bool MayImportRecordsOf(Register number) { return IsMadeByRules(number) || MayOpenRecordsOf(number); }

bool MayChangeSettings(BlockNumber number) {
  return std::ranges::none_of(TheLanguage().windows, [&](const WindowDesc &window) {
    return window.block == number && !MayUseSettingsWindow(window.windowClass);
  });
}

static std::vector<Register> ChangedBy(int job, const RcVc &spec) {
  const bool leavesPriceLists = spec.Opt4;
  switch (job) {
  case BatchJob::paymentProposal: return {SuppPayVc::number};
  case BatchJob::purchaseOrdersFromStock: return {POVc::number};
  case BatchJob::productionsFromStock: return {ProdVc::number};
  case BatchJob::budgetFromQuotation: return {TimeBudgetVc::number, CostBudgetVc::number};
  case BatchJob::pricesFromGoodsReceipt:
    return leavesPriceLists ? std::vector{ItemVc::number} : std::vector{ItemVc::number, PriceVc::number};
  default: return {};
  }
}

// There are no access rights for batch jobs. So a user may run one if he may change all registers that it changes.
bool MayRunBatchJob(int job, const RcVc &spec) { return std::ranges::all_of(ChangedBy(job, spec), HasRightToRegister); }

bool MayGiveRights(std::span<const AccessVc::Row> rights) {
  return std::ranges::all_of(CurrentSession().rights, [&](const AccessVc::Row &own) {
    return MayUse(own.Kind, own.Id) || !Allow(rights, own.Kind, own.Id);
  });
}

bool MayRunAnyImport() { return std::ranges::any_of(TheLanguage().imports, MayRunImport, &JobEntry::number); }

bool MayEndSessions() { return MayChangeRegister(UserVc::number); }
