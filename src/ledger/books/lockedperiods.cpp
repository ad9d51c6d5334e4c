// What is in the books of a locked period stays there, whatever kind of document it is, until the company deletes that day.
// Nor do text files bring anything that was entered in the ledger.
#include "database/records/imports.h"
#include "database/records/records.h"
#include "ledger/books/references.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Import.h"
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

// Other documents were approved where they come from, and their transactions come with them.
bool IsEnteredInLedger(const DocumentKind &kind, const void *record) {
  const bool isTransaction = kind.number == TransactionVc::number;
  return kind.lock == LockGroup::ledger &&
         !(isTransaction && static_cast<const TransactionVc *>(record)->SourceType > LastFiscalYearHandle);
}

str255 NameOf(Register number, const void *record) {
  return number == TransactionVc::number ? TransactionNumberText(*static_cast<const TransactionVc *>(record))
                                         : GetRecordKeyText(number, record);
}

// One that the company has is left alone anyway.
bool MayImport(const DocumentKind &kind, const void *record) {
  if (restoringBackup || !IsEnteredInLedger(kind, record) ||
      !IsDateLocked(GetRecordDate(kind.number, record), kind.number) || RecordExists(kind.number, record))
    return true;
  TellAtImportEnd(msg::LockedNotImported, NameOf(kind.number, record));
  return false;
}

} // namespace

std::span<const RegisterRules> LockedPeriodRules() {
  static const auto rules = [] {
    std::vector<RegisterRules> all;
    for (const DocumentKind &kind : DocumentKinds()) {
      RegisterRules &rules = all.emplace_back(kind.number);
      rules.mayDelete = std::bind_front(MayDelete, std::cref(kind));
      rules.mayImport = std::bind_front(MayImport, std::cref(kind));
    }
    return all;
  }();
  return rules;
}
