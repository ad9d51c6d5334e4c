// What is in the books of a locked period stays there, whatever kind of document it is, until the company deletes that day.
#include "database/records/rules.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

#include <cstring>
#include <vector>

namespace {

// Ledger records are from their first store, other documents from their approval. Simulations never are.
bool IsInTheBooks(const DocumentKind &kind, const void *document) {
  if (kind.approved < 0) return kind.lock == LockGroup::ledger && kind.number != SimulationVc::number;
  std::int16_t approved;
  std::memcpy(&approved, static_cast<const std::byte *>(document) + kind.approved, sizeof approved);
  return approved != 0;
}

// A document without a lock date of its own goes by that of its ledger transaction.
bool MayDelete(const DocumentKind &kind, const void *document, bool show) {
  const tLongDate date = GetRecordDate(kind.number, document);
  const Register lockedAs = kind.lock == LockGroup::none ? TransactionVc::number : kind.number;
  if (!IsInTheBooks(kind, document) || !IsDateLocked(date, lockedAs) || MayDeleteByDate(date)) return true;
  if (show) ShowLangMessage(msg::DateLocked);
  return false;
}

} // namespace

std::span<const RegisterRules> LockedPeriodRules() {
  static const auto rules = [] {
    std::vector<RegisterRules> all;
    for (const DocumentKind &kind : DocumentKinds())
      all.emplace_back(kind.number).mayDelete = std::bind_front(MayDelete, std::cref(kind));
    return all;
  }();
  return rules;
}
