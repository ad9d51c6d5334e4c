// Rules for locked periods: which documents can still be deleted, and which ledger transactions can be imported.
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

// Ledger records are in the books once they are stored, other documents once they are approved. Simulations are never
// in the books.
bool IsInTheBooks(const DocumentKind &kind, const void *document) {
  if (kind.approved < 0) return kind.lock == LockGroup::ledger && kind.number != SimulationVc::number;
  std::int16_t approved;
  std::memcpy(&approved, static_cast<const std::byte *>(document) + kind.approved, sizeof approved);
  return approved != 0;
}

// Some kinds of documents, such as orders, have no lock date of their own: that of ledger transactions is used for
// them.
bool MayDelete(const DocumentKind &kind, const void *document, bool show) {
  const tLongDate date = GetRecordDate(kind.number, document);
  const Register lockedAs = kind.lock == LockGroup::none ? TransactionVc::number : kind.number;
  // The settings have a date up to which documents can be deleted, even in a locked period.
  if (!IsInTheBooks(kind, document) || !IsDateLocked(date, lockedAs) || MayDeleteByDate(date)) return true;
  if (show) ShowLangMessage(msg::DateLocked);
  return false;
}

// Whether the record was typed into the ledger, and not posted from a document.
bool IsEnteredInLedger(const DocumentKind &kind, const void *record) {
  const bool isTransaction = kind.number == TransactionVc::number;
  // If a user has typed the transaction, SourceType is its fiscal year. Transactions made from documents have higher
  // values.
  return kind.lock == LockGroup::ledger &&
         !(isTransaction && static_cast<const TransactionVc *>(record)->SourceType > LastFiscalYearHandle);
}

str255 NameOf(Register number, const void *record) {
  return number == TransactionVc::number ? TransactionNumberText(*static_cast<const TransactionVc *>(record))
                                         : GetRecordKeyText(number, record);
}

// Records that exist already are accepted, as the import does not change them.
bool MayImport(const DocumentKind &kind, const void *record) {
  // In a locked period, transactions that were posted from documents are accepted, but none that a user has typed.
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
